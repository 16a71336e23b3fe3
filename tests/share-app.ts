import { afterAll, beforeAll, beforeEach } from 'vitest';

/**
 * Opens once what all tests of a file use. A second try gets it anew: the first one can have ended anywhere,
 * with a window hidden, another account chosen or the network gone.
 */
export function shareApp(open: () => Promise<void>, close: () => Promise<void> | undefined): void {
  beforeAll(open);
  afterAll(close);
  beforeEach(async ({ task }) => {
    if (!task.result?.retryCount) return;
    await close();
    await open();
  });
}
