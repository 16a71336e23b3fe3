import {
  dialog,
  type BrowserWindow,
  type MessageBoxOptions,
  type MessageBoxReturnValue,
  type OpenDialogOptions,
  type OpenDialogReturnValue,
  type SaveDialogOptions,
  type SaveDialogReturnValue,
} from 'electron';
import { ASKS_BEFORE_REPLACING } from './save-dialog';
import { whileAsking } from './windows/in-sight';
import { isAlive } from './windows/stand';

/*
 * The system's own dialogs. Each belongs to the window that asks, as long as that is there.
 */

export function chooseFiles(
  window: BrowserWindow | null,
  options: OpenDialogOptions,
): Promise<OpenDialogReturnValue> {
  return whileAsking(
    isAlive(window) ? dialog.showOpenDialog(window, options) : dialog.showOpenDialog(options),
  );
}

export function chooseWhereToSave(
  window: BrowserWindow | null,
  given: SaveDialogOptions,
): Promise<SaveDialogReturnValue> {
  const options = { ...ASKS_BEFORE_REPLACING, ...given };
  return whileAsking(
    isAlive(window) ? dialog.showSaveDialog(window, options) : dialog.showSaveDialog(options),
  );
}

export function showMessage(
  window: BrowserWindow | null,
  options: MessageBoxOptions,
): Promise<MessageBoxReturnValue> {
  return whileAsking(
    isAlive(window) ? dialog.showMessageBox(window, options) : dialog.showMessageBox(options),
  );
}
