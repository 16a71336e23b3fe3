import type {
  CalendarEventChanges,
  CalendarEventState,
} from '@common/time-assistant/records/edits';
import { pageBridge } from '@shared/page/page-bridge';
import { toPlain } from '@shared/page/to-plain';

/**
 * What the engine keeps of the person's edits of calendar entries. They belong to an account, the
 * current one when the caller names none, and the day needs no reload for them.
 */
export function createCalendarEventStates(currentAccountUuid: () => Promise<string | null>) {
  const accountOf = async (accountUuid?: string | null): Promise<string | null> =>
    accountUuid ?? (await currentAccountUuid());

  async function getCalendarEventStates(): Promise<CalendarEventState[]> {
    const load = pageBridge().getCalendarEventStates;
    return (load && (await load(await currentAccountUuid()))) ?? [];
  }

  async function updateCalendarEvent(
    id: string,
    updates: CalendarEventChanges,
    accountUuid?: string | null,
  ): Promise<void> {
    const account = await accountOf(accountUuid);
    await pageBridge().updateCalendarEvent?.(id, account, toPlain(updates));
  }

  async function discardCalendarEvent(id: string, accountUuid?: string | null): Promise<void> {
    await pageBridge().discardCalendarEvent?.(id, await accountOf(accountUuid));
  }

  async function restoreCalendarEvent(id: string, accountUuid?: string | null): Promise<void> {
    await pageBridge().restoreCalendarEvent?.(id, await accountOf(accountUuid));
  }

  return {
    getCalendarEventStates,
    updateCalendarEvent,
    discardCalendarEvent,
    restoreCalendarEvent,
  };
}
