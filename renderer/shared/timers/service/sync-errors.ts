import { messageOf } from '@common/errors/message-of';
import { useAlert } from '@shared/page/useAlert';
import { log } from '../log';

/** Nobody waits for the alert to close. */
export function showSyncError(message: string): void {
  useAlert()
    .showError(message, "Couldn't sync with Lumivane")
    .catch((error: unknown) => {
      log.warn('Could not show a sync message', { message, error: messageOf(error) });
    });
}
