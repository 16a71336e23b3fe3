import type { TabWindowParts } from '../parts';

/** Whoever still waits by then has gone on to something else. */
const LIMIT_MS = 10_000;
/** Then the chosen account has not come, and the tabs that are there stay. */
export const CHANGE_LIMIT_MS = 5000;

/**
 * At a start, and while the window goes over to another account, it is there before its tabs. What
 * somebody asks of them meanwhile is done when they come.
 */
export interface FirstTab {
  /**
   * Runs it at once when a tab is shown, or none will be: the first-run screen has none. Answers
   * whether it has to wait.
   */
  whenShown(command: () => void): boolean;
  /** The tabs of another account are about to take the place of these. */
  accountIsChosen(): void;
  isShown(): void;
}

export function createFirstTab({ state }: TabWindowParts): FirstTab {
  let waiting: { command: () => void; since: number }[] = [];
  let change: NodeJS.Timeout | undefined;

  function isShown(): void {
    clearTimeout(change);
    change = undefined;
    const asked = waiting;
    waiting = [];
    for (const { command, since } of asked) if (Date.now() - since < LIMIT_MS) command();
  }

  return {
    whenShown(command) {
      const hasTab = state.activeTabId !== null && change === undefined;
      const waits = state.accountUuid !== null && !hasTab;
      if (waits) waiting.push({ command, since: Date.now() });
      else command();
      return waits;
    },
    accountIsChosen() {
      clearTimeout(change);
      change = setTimeout(() => {
        change = undefined;
        if (state.activeTabId !== null) isShown();
      }, CHANGE_LIMIT_MS);
    },
    isShown,
  };
}
