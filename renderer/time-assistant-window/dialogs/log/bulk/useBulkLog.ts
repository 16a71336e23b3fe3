import { messageOf } from '@common/errors/message-of';
import { isIdSet, type ServiceId } from '@common/service/ids';
import type { LogPayload } from '@common/time-logging/records';
import { isSurelyUnlogged } from '@common/time-logging/is-surely-unlogged';
import { maybeSavedMessage } from '@shared/api/api-error';
import { withAdvice } from '@shared/api/refusal-text';
import { ALREADY_LOGGED } from '@shared/log-form/useLogSubmit';
import { holdWindow } from '@shared/page/hold-window';
import { saveBeforeQuit } from '@shared/page/save-before-quit';
import { useLogger } from '@shared/page/useLogger';
import { useAlreadyLoggedCheck } from '@shared/time-logging/useAlreadyLoggedCheck';
import { useTargetChecks } from '@shared/time-logging/useTargetChecks';
import { useTimeLogging } from '@shared/time-logging/useTimeLogging';
import { computed, ref, shallowReactive, shallowRef } from 'vue';
import { loggedTo, rememberCalendarLog } from '../../../calendar/recent-logs';
import { readBillableDefault } from '../../../shared/logging-defaults';
import { useOpenedOn } from '../../../shared/useOpenedOn';
import type { SentLog } from '../../../shared/sent-log';
import { useSentLogs } from '../../../shared/useSentLogs';
import { useSuggestionMinutes } from '../../../shared/useSuggestionMinutes';
import { useTimeAssistantStore } from '../../../store/time-assistant-store';
import type { BulkLogResult } from '../../../window/records';
import type { ReadyItem } from '../records';
import {
  bulkLogRowOf,
  findRepeats,
  isBlocked,
  isLoggedByNow,
  ruleTargetOf,
  spanOf,
  titleOf,
  type BulkLogRow,
} from './bulk-log-row';

const COMPONENT = 'BulkLogConfirmModal';

/** Logs what is ready of a day, one item after the other, each at most once. */
export function useBulkLog(items: readonly ReadyItem[], onDone: (result: BulkLogResult) => void) {
  const { day, account, nameElsewhere } = useOpenedOn();
  const store = useTimeAssistantStore();
  const sentLogs = useSentLogs();
  const logger = useLogger();
  const { logTime, logTimeForCalendarEvent } = useTimeLogging();
  const { checkPayloads } = useAlreadyLoggedCheck();
  const { checkTargets, problemFromError } = useTargetChecks();

  const defaults = {
    minutesRule: useSuggestionMinutes().suggestionMinutes,
    isBillable: readBillableDefault(),
  };
  const rows = items.map((item) => shallowReactive(bulkLogRowOf(item, defaults)));
  const phase = ref<'choosing' | 'checking' | 'logging' | 'done'>('choosing');
  const isOver = computed(() => phase.value === 'logging' || phase.value === 'done');
  const chosen = computed(() => rows.filter((row) => row.isTicked && !isBlocked(row)));
  /** Those that are or were logged, as they stood when the run began. */
  const run = shallowRef<readonly BulkLogRow[]>([]);
  /** Marks go their own way: no log waits for one. */
  const marks: Promise<void>[] = [];

  const aboutRow = ({ item }: BulkLogRow) => ({ day, itemId: item.id, span: spanOf(item) });
  const payloads = (): LogPayload[] => rows.map(({ payload }) => payload ?? NOTHING);

  async function findExisting(): Promise<BulkLogRow[]> {
    const { matches } = await checkPayloads(payloads(), { account });
    const found = rows.filter((row, index) => !row.existing && matches[index]);
    for (const [index, row] of rows.entries()) row.existing ??= matches[index] ?? null;
    if (found.length) sentLogs.noteSurprise();
    return found;
  }

  async function findProblems(): Promise<void> {
    const { problems } = await checkTargets(payloads(), { account });
    for (const [index, row] of rows.entries()) {
      row.problem = problems[index] ?? null;
      if (isBlocked(row)) row.isTicked = false;
    }
  }

  function findEarlierLogs(): void {
    for (const row of rows) {
      const earlier = sentLogs.earlierLogOf(aboutRow(row));
      if (!earlier) continue;
      row.repeatText = sentLogs.textOf(earlier) || ALREADY_LOGGED;
      row.isTicked = false;
    }
  }

  for (const [row, holder] of findRepeats(rows)) {
    row.repeatText = `The same time is in “${titleOf(holder.item)}”.`;
    row.isTicked = false;
  }
  findEarlierLogs();
  let isChecked = false;
  const checks = Promise.all([
    findExisting().then((found) => {
      for (const row of found) row.isTicked = false;
    }),
    findProblems(),
  ]).then(() => {
    isChecked = true;
  });

  /** While one log is on its way, the disk learns of the next: none waits for it. */
  const announced = new Map<BulkLogRow, Promise<SentLog>>();

  function announce(row: BulkLogRow | undefined): void {
    if (!row?.payload) return;
    const { item, payload } = row;
    const log = { ...aboutRow(row), isSuggestion: !item._isCalendarEvent, payload };
    announced.set(row, sentLogs.announce(log));
  }

  const withdraw = (row: BulkLogRow): void =>
    void announced.get(row)?.then((sent) => sentLogs.forget([sent]));

  async function post(row: BulkLogRow): Promise<ServiceId | null> {
    const { item, payload } = row;
    const sent = await announced.get(row);
    if (!payload || !sent) throw new MissingStart();
    const calendarId = item._isCalendarEvent ? item.calendarId : null;
    const { timeLogId } = await sentLogs.follow(sent, () =>
      isIdSet(calendarId)
        ? logTimeForCalendarEvent({ ...payload, calendarId, eventId: item.id }, { account })
        : logTime(payload, { account }),
    );
    if (item._isCalendarEvent && account) {
      // Its calendar may report it a while later, and until then it would be offered again.
      const { minutes, isBillable } = payload;
      const timelog = { id: timeLogId, minutes, isBillable, ...loggedTo(item) };
      rememberCalendarLog(account.uuid, item.id, timelog);
    }
    return timeLogId;
  }

  /** The day loads again once all are logged. */
  async function mark(row: BulkLogRow, timeLogId: ServiceId | null): Promise<void> {
    const { item } = row;
    const target = ruleTargetOf(item);
    try {
      if (item._isCalendarEvent) {
        const billable = row.payload?.isBillable;
        const changes = { ...target, billable, timeLogId, status: 'logged' } as const;
        await store.updateCalendarEvent(item.id, changes, day.accountUuid);
      } else {
        await store.linkSuggestion(item.id, { ...target, ...spanOf(item), timeLogId }, day);
      }
    } catch (error) {
      row.isUnmarked = true;
      const data = { error: messageOf(error) };
      void logger.error(COMPONENT, `Logged ${item.id} but could not mark it logged`, data);
    }
  }

  async function logRow(row: BulkLogRow): Promise<void> {
    const { item } = row;
    const isShown = store.shownDay?.date === day.date;
    const current = isShown ? store.suggestedLogs.find(({ id }) => id === item.id) : undefined;
    if (row.state === 'skipped' || isLoggedByNow(item, current)) {
      row.state = 'skipped';
      withdraw(row);
      return;
    }
    row.state = 'logging';
    try {
      const timeLogId = await post(row);
      row.state = 'logged';
      marks.push(mark(row, timeLogId));
    } catch (error) {
      void logger.error(COMPONENT, `Error logging suggestion ${item.id}`, {
        error: messageOf(error),
      });
      fail(row, error);
    }
  }

  function fail(row: BulkLogRow, error: unknown): void {
    if (error instanceof MissingStart) row.errorText = error.message;
    else if (!isSurelyUnlogged(error)) {
      row.state = 'uncertain';
      row.errorText = maybeSavedMessage('It');
      return;
    } else {
      const refusal = row.payload && problemFromError(error, row.payload);
      row.errorText = refusal?.message ?? withAdvice("Couldn't log this one.", error);
    }
    row.state = 'failed';
  }

  /** What somebody logged since the list was checked is left out, unless it was known and wanted. */
  async function settleChecks(): Promise<void> {
    phase.value = 'checking';
    if (!isChecked) return void (await checks);
    for (const row of await findExisting()) row.state = 'skipped';
  }

  async function log(): Promise<void> {
    if (phase.value !== 'choosing' || !chosen.value.length) return;
    const letGo = holdWindow();
    let isQuitting = false;
    const forgetQuit = saveBeforeQuit(() => {
      isQuitting = true;
    });
    try {
      await settleChecks();
      if (!chosen.value.length) {
        phase.value = 'choosing';
        return;
      }
      run.value = chosen.value;
      phase.value = 'logging';
      announce(run.value[0]);
      for (const [index, row] of run.value.entries()) {
        if (isQuitting) {
          withdraw(row);
          break;
        }
        const logged = logRow(row);
        announce(run.value[index + 1]);
        await logged;
      }
      phase.value = 'done';
      await Promise.all(marks);
      const having = (...states: BulkLogRow['state'][]) =>
        run.value.filter(({ state }) => states.includes(state)).length;
      onDone({ logged: having('logged'), failed: having('failed', 'uncertain') });
    } finally {
      forgetQuit();
      letGo();
    }
  }

  return { nameElsewhere, rows, run, phase, isOver, chosen, checks, log };
}

class MissingStart extends Error {
  constructor() {
    super('It has no start time.');
  }
}

/** In the place of an item that can't be logged: the checks pass it over. */
const NOTHING: LogPayload = {
  description: '',
  minutes: 0,
  date: '',
  isBillable: false,
  startTime: '',
};
