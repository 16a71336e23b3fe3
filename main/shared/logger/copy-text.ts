import { messageOf } from '@common/errors/message-of';
import { clipboard } from 'electron';
import { log } from './app-log';

/** Writes the text to the clipboard; false when the system refused it. */
export async function copyText(text: string): Promise<boolean> {
  try {
    await clipboard.writeText(text);
    return true;
  } catch (error) {
    const message = 'Could not copy to the clipboard';
    log('ERROR', 'Clipboard', message, { message: messageOf(error) });
    return false;
  }
}
