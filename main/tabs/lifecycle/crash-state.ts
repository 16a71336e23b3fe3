import type { TabCrashState, TabWindowState } from '../state';

/** What went wrong with a tab so far. */
export function crashStateOf({ tabCrashState }: TabWindowState, tabId: string): TabCrashState {
  const known = tabCrashState.get(tabId) ?? {
    crashCount: 0,
    lastCrashAt: 0,
    retryAttempts: 0,
    isUnresponsive: false,
    loadFailed: false,
  };
  tabCrashState.set(tabId, known);
  return known;
}
