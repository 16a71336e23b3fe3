import { messageOf } from '@common/errors/message-of';
import { isIdSet, isSameId, pathSegment, type ServiceId } from '@common/service/ids';
import type { SuggestedLog } from '@common/time-assistant/records/suggestions';
import { useAccountStore } from '@shared/accounts/account-store';
import { apiClient } from '@shared/api/api-client';
import { useLogger } from '@shared/page/useLogger';
import { watch } from 'vue';
import { isTimelogGone } from '../dialogs/time/timelog-errors';
import { settleSentLogs } from '../shared/sent-log';
import { useSentLogs } from '../shared/useSentLogs';
import { useTimeAssistantStore } from '../store/time-assistant-store';
import { findTimelogLinks } from './timelog-links';
import type { DayTimelogs, TimelogLoadResult } from './useDayTimelogs';

/**
 * Keeps suggestions and the service's time logs in step: what was logged elsewhere is no longer
 * offered, and what was deleted there is offered again.
 */
export function useTimelogSync({ timelogs, loadedFor, loadTimelogs }: DayTimelogs) {
  const store = useTimeAssistantStore();
  const accounts = useAccountStore();
  const logger = useLogger();
  const sent = useSentLogs();
  /** Loaded, but not yet compared: the day itself can arrive after its time logs. */
  let uncompared: TimelogLoadResult | null = null;
  let isLinking = false;

  const isShown = (date: string, accountUuid: string | null): boolean =>
    date === store.selectedDate &&
    date === store.shownDay?.date &&
    accountUuid === store.shownDay.accountUuid &&
    accountUuid === (accounts.currentAccount?.uuid ?? null);

  /** Loads a day's time logs and compares them with its suggestions. Never fails. */
  async function reconcile(date: string): Promise<void> {
    const result = await loadTimelogs(date);
    if (result.stale) return;
    uncompared = result;
    await compare();
  }

  async function compare(): Promise<void> {
    const result = uncompared;
    if (!result || !isShown(result.date, result.accountUuid)) return;
    uncompared = null;
    // Of a list that isn't whole nobody knows what it lacks.
    if (result.ok && result.complete) {
      await revertDeleted(result);
      await settleSent(result);
    }
    await link();
  }

  /** Time that was logged here, but not noted: its answer was lost, or the app ended before. */
  async function settleSent({ date, accountUuid, entries }: TimelogLoadResult): Promise<void> {
    const day = { date, accountUuid };
    await sent.wasRead;
    if (!sent.sentLogs.length || !isShown(date, accountUuid)) return;
    const listed = { day, entries, suggestions: store.suggestedLogs };
    const { links, settled } = settleSentLogs(sent.sentLogs, listed, Date.now());
    for (const { suggestion, details } of links) {
      try {
        await store.linkSuggestion(suggestion.id, details, day);
      } catch (error) {
        const data = { suggestionId: suggestion.id, error: messageOf(error) };
        void logger.error('TimeAssistant', 'Failed to note a sent log', data);
        return;
      }
    }
    if (links.length) await store.loadTimeline();
    // Not before the day says so, or somebody logs it once more.
    if (settled.length) await sent.forget(settled);
  }

  async function revertDeleted({ date, accountUuid, entries }: TimelogLoadResult): Promise<void> {
    const account = accounts.currentAccount;
    const listed = new Set(entries.map(({ id }) => String(id)));
    const missing = store.suggestedLogs.filter(
      ({ status, timeLogId }) =>
        status === 'logged' && isIdSet(timeLogId) && !listed.has(String(timeLogId)),
    );
    if (!account || !missing.length) return;

    const client = apiClient.forAccount(account);
    const deleted: SuggestedLog[] = [];
    for (const suggestion of missing) {
      const { timeLogId } = suggestion;
      // It may only have moved to another day.
      if (isIdSet(timeLogId) && (await isDeleted(client, timeLogId))) deleted.push(suggestion);
    }

    let reverted = 0;
    for (const { id, timeLogId } of deleted) {
      const isStill = store.suggestedLogs.some(
        (one) => one.id === id && isSameId(one.timeLogId, timeLogId),
      );
      if (!isStill || !isShown(date, accountUuid)) continue;
      try {
        await store.revertLoggedSuggestion(id, { date, accountUuid });
        reverted += 1;
      } catch (error) {
        const data = { id, error: messageOf(error) };
        void logger.error('TimeAssistant', 'Failed to revert logged suggestion', data);
      }
    }
    if (reverted) await store.loadTimeline();
  }

  async function link(): Promise<void> {
    const day = loadedFor.value;
    if (isLinking || !day || !isShown(day.date, day.accountUuid)) return;
    // What was sent here is noted with the time that it was sent for (`settleSent`).
    const links = findTimelogLinks(store.suggestedLogs, timelogs.value).filter(
      ({ suggestion }) => !sent.earlierLogOf({ day, itemId: suggestion.id, span: suggestion }),
    );
    if (!links.length) return;
    isLinking = true;
    for (const { suggestion, timelog } of links) {
      try {
        await store.linkSuggestion(suggestion.id, { timeLogId: timelog.id }, day);
      } catch (error) {
        const ids = { suggestionId: suggestion.id, timeLogId: timelog.id };
        void logger.error('TimeAssistant', 'Failed to link suggestion to existing timelog', {
          ...ids,
          error: messageOf(error),
        });
      }
    }
    isLinking = false;
    await store.loadTimeline();
  }

  watch(
    () => sent.surprises,
    () => void reconcile(store.selectedDate),
  );
  watch(
    () => store.shownDay,
    () => void compare(),
  );
  watch(
    () => [store.suggestedLogs.length, timelogs.value.length],
    ([suggestions, logs]) => {
      if (suggestions && logs) void link();
    },
  );

  return { reconcile };
}

async function isDeleted(
  client: ReturnType<typeof apiClient.forAccount>,
  timeLogId: ServiceId,
): Promise<boolean> {
  try {
    const path = `projects/api/v3/time/${pathSegment(timeLogId)}.json`;
    const { response } = await client.get<{ timelog?: { deleted?: boolean } }>(
      path,
      undefined,
      undefined,
      false,
    );
    return response?.timelog?.deleted === true;
  } catch (error) {
    return isTimelogGone(error);
  }
}
