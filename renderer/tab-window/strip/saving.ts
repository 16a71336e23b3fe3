import type { StripChannels } from './channels';
import { savedFromStrip } from './saved-tabs';
import type { StripState } from './state';

const SAVE_DELAY_MS = 500;

export interface StripSaving {
  /** After changes that may come in a row. */
  scheduleTabStateSave(): void;
  saveTabStateNow(): void;
  /** Ends the wait for a save without one. */
  cancelSave(): void;
}

export function createStripSaving(state: StripState, channels: StripChannels): StripSaving {
  let timer: ReturnType<typeof setTimeout> | undefined;

  function scheduleTabStateSave(): void {
    clearTimeout(timer);
    timer = setTimeout(saveTabStateNow, SAVE_DELAY_MS);
  }

  function saveTabStateNow(): void {
    clearTimeout(timer);
    const { tabs, activeTabId, stripAccountUuid: accountUuid, isRestoring } = state;
    if (!accountUuid) return;
    // Half a list would take the place of the whole one.
    if (isRestoring) scheduleTabStateSave();
    else channels.send('save-tab-state', { tabs: savedFromStrip(tabs), activeTabId, accountUuid });
  }

  return { scheduleTabStateSave, saveTabStateNow, cancelSave: () => clearTimeout(timer) };
}
