let isReady = true;

export const isAppReady = (): boolean => isReady;

export function setAppReady(ready: boolean): void {
  isReady = ready;
}

/** Much of Electron can't be used before the app is ready, and says so. */
export function requireReady(complaint: string): void {
  if (!isReady) throw new Error(complaint);
}
