import { timerTargetForTab, type TabTimerTarget } from '@common/timers/timer-target';
import type { TabWindowParts } from '../parts';
import { readAccounts } from '../read-accounts';

export interface ActiveTabTimer {
  getActiveTimerTarget(): Promise<TabTimerTarget>;
  /** For the task or project that the active tab shows; the strip hears what came of it. */
  startTimerForActiveTab(): Promise<void>;
}

/** A double click, or a key that is held down, asks for one timer. */
const SAME_PRESS_MS = 700;

export function createActiveTabTimer(parts: TabWindowParts): ActiveTabTimer {
  const { state, context, registry } = parts;
  let lastPress = { request: '', at: -Infinity };

  function isSamePress(request: string): boolean {
    const { request: previous, at } = lastPress;
    lastPress = { request, at: Date.now() };
    return request === previous && lastPress.at - at < SAME_PRESS_MS;
  }

  async function getActiveTimerTarget(): Promise<TabTimerTarget> {
    const { activeTabId } = state;
    if (activeTabId === null) return { ok: false, reason: 'no-tab' };
    const tab = {
      url: registry.addressOfTab(activeTabId),
      type: registry.typeOfTab(activeTabId),
      accountUuid: registry.ownerOfTab(activeTabId),
    };
    const failure = 'Could not read accounts for the Start timer button';
    const accounts = await readAccounts(parts, failure);
    return timerTargetForTab({ tab, currentAccountUuid: state.accountUuid, accounts });
  }

  return {
    getActiveTimerTarget,

    async startTimerForActiveTab() {
      if (!context.capabilities.timerWindow) return;
      // The strip may show a tab already whose page is still being made.
      await parts.queue.settled();
      const target = await getActiveTimerTarget();
      if (!target.ok) {
        parts.sendToRenderer('start-timer-for-tab-result', {
          status: 'unavailable',
          reason: target.reason,
          accountUuid: target.reason === 'other-account' ? target.accountUuid : null,
          kind: target.reason === 'other-account' ? target.kind : null,
        });
        return;
      }
      const { ok: _ok, kind, ...request } = target;
      if (isSamePress(JSON.stringify(request))) return;
      const isHandedOver = await context.startTimerForTask(request).catch((error: unknown) => {
        parts.log('ERROR', 'The timer could not be started', { error: String(error) });
        return false;
      });
      // The Timer window tells what comes of it.
      if (isHandedOver) return;
      // It can be tried again at once.
      lastPress.at = -Infinity;
      parts.sendToRenderer('start-timer-for-tab-result', { status: 'failed', kind });
    },
  };
}
