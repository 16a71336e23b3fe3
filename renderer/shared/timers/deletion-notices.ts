const DELAY_MS = 2000;

/**
 * Tells of timers that were deleted elsewhere. The service's event can come before the window of this
 * app that deleted the timer says so, and then there is nothing to tell.
 */
export function createDeletionNotices(tell: (name: string) => void) {
  const waiting = new Map<string, ReturnType<typeof setTimeout>>();

  function withdraw(id: string): void {
    clearTimeout(waiting.get(id));
    waiting.delete(id);
  }

  return {
    withdraw,
    tellSoon(id: string, name: string): void {
      withdraw(id);
      const tellNow = (): void => {
        waiting.delete(id);
        tell(name);
      };
      waiting.set(id, setTimeout(tellNow, DELAY_MS));
    },
  };
}

export type DeletionNotices = ReturnType<typeof createDeletionNotices>;
