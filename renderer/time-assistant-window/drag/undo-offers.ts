import { useToasts } from '@shared/kit/dialogs/useToasts';
import { UNDO_MS } from './constants';

export interface UndoOffers {
  /** Whoever touches an entry withdraws its "Undo". The answer tells whether nobody has since. */
  touch(id: string): () => boolean;
  offer(id: string, message: string, undo: () => void): void;
}

/** "Undo" for the latest change of each entry, and only as long as it is the latest. */
export function createUndoOffers(): UndoOffers {
  const toasts = useToasts();
  const latest = new Map<string, { toastId?: number }>();

  function touch(id: string): () => boolean {
    const toastId = latest.get(id)?.toastId;
    if (toastId !== undefined) toasts.hideToast(toastId);
    const own = {};
    latest.set(id, own);
    return () => latest.get(id) === own;
  }

  return {
    touch,
    offer(id, message, undo) {
      touch(id);
      const offer = {
        toastId: toasts.success(message, {
          duration: UNDO_MS,
          action: { label: 'Undo', onClick: () => latest.get(id) === offer && undo() },
        }),
      };
      latest.set(id, offer);
    },
  };
}
