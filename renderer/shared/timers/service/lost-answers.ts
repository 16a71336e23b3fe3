import { isMaybeSaved } from '@shared/api/api-error';

const listeners = new Set<() => void>();

/**
 * What people did with a timer and the service may have carried out although nobody saw its answer. Its
 * live event can be lost with it, and then a timer would run there unseen: only its own list tells.
 */
export const lostAnswers = {
  /** Does nothing for other failures. */
  note(error: unknown): void {
    if (isMaybeSaved(error)) for (const listener of listeners) listener();
  },

  /** Answers how to stop listening. */
  follow(listener: () => void): () => void {
    listeners.add(listener);
    return () => void listeners.delete(listener);
  },
};
