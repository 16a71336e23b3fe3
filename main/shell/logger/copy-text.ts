import { clipboard } from 'electron';
import { log } from './app-log';

/** Writes the text to the clipboard; false when the system refused it. */
export async function copyText(text: string): Promise<boolean> {
  try {
    await clipboard.writeText(text);
    return true;
  } catch (error) {
    const message = error instanceof Error ? error.message : String(error);
    log('ERROR', 'Clipboard', 'Could not copy to the clipboard', { message });
    return false;
  }
}
