import { messageOf } from '@common/errors/message-of';
import { errorCode, isBusy } from '@main/shared/files/busy-files';

const UNKNOWN = 'Something went wrong.';
const DISK_FULL = 'This computer is out of disk space.';
export const UNREACHED = "Couldn't reach Lumivane. Check your connection.";

/** What the person reads of a failure. */
export function failureSentence(error: unknown): string {
  if (error === undefined || error === null) return UNKNOWN;
  const code = errorCode(error);
  if (code === 'ENOSPC') return DISK_FULL;
  if (code === 'ENAMETOOLONG') return "The file's name is too long for this computer's folder.";
  if (isBusy(error)) {
    return 'Another app is holding the file. Close it there, then try again.';
  }
  if (code) return `The file couldn't be saved on this computer (${code}).`;
  const message = messageOf(error) || UNKNOWN;
  return message.includes('net::ERR_') ? UNREACHED : message;
}

/** What the log gets of a failure. */
export const failureCode = (error: unknown): string => errorCode(error) ?? messageOf(error);

export const failed = (error: string): { success: false; error: string } => ({
  success: false,
  error,
});

export const UNKNOWN_FILE = failed('Unknown file.');
/** Nobody waits for this answer. */
export const DISCARDED = failed('discarded');
