import { messageOf } from '@common/errors/message-of';
import { isIdSet, pathSegment, type ServiceId } from '@common/service/ids';
import { timestampToMinuteOfDay } from '@common/time-assistant/recorded-time';
import { formatServiceClock } from '@common/time/clock-text';
import { tsToLocalDateStr } from '@common/time/local-day';
import { durationMsToMinutes } from '@common/time/minutes-text';
import { pageBridge } from '@shared/page/page-bridge';
import { useAlert } from '@shared/page/useAlert';
import { useLogger } from '@shared/page/useLogger';
import { unconfirmedLogText } from '@shared/timers/unconfirmed-log';
import { eventUrl } from '../shared/event-edits';
import { isConfirmed } from '../shared/sent-log';
import { useSentLogs } from '../shared/useSentLogs';
import { giveRuleTask } from './give-rule-task';
import { calendarLogAction } from './log-action';
import { NOT_LOGGED, OUTDATED, type LogRun } from './log-run';
import { readOneBlock } from './read-one-block';
import { loggedTo } from './recent-logs';
import type { CalendarEntry, CalendarLogResult, CalendarLogTarget } from './records';

/** Logs a time block by its own length, on its own work. */
export async function logTimeBlock(run: LogRun): Promise<CalendarLogResult> {
  const { entry, action } = run;
  const stop = await lookForEarlierLog(run);
  if (stop) return stop;
  if (!action.fillTask) {
    run.onWriteSent();
    return send(run, entry, action.target);
  }
  const given = await giveRuleTask(run, action.fillTask);
  if ('stop' in given) return given.stop;
  run.filledTask = given.filledTask;
  if (!run.isCurrent()) return OUTDATED;
  const { isBillable } = given.filledTask;
  return send(run, given.block, { ...action.target, billable: isBillable });
}

const aboutBlock = ({ id, startTime, endTime }: CalendarEntry, { account }: LogRun) => ({
  day: { date: tsToLocalDateStr(startTime), accountUuid: account.uuid },
  itemId: id,
  span: { startTime, endTime },
});

/** After a log without an answer the block tells what became of it, else the person decides. */
async function lookForEarlierLog(run: LogRun): Promise<CalendarLogResult | null> {
  const { entry, account, isCurrent } = run;
  const earlier = useSentLogs().earlierLogOf(aboutBlock(entry, run));
  if (!earlier || isConfirmed(earlier)) return null;
  const block = await readOneBlock(entry, account).catch(() => entry);
  if (!isCurrent()) return NOT_LOGGED;
  if (!block || calendarLogAction(block, null).kind === 'logged') return OUTDATED;
  const isWanted = await useAlert().showConfirm(unconfirmedLogText(earlier), {
    title: 'Not confirmed',
    confirmText: 'Log anyway',
  });
  return isWanted && isCurrent() ? null : NOT_LOGGED;
}

async function send(
  run: LogRun,
  block: CalendarEntry,
  target: CalendarLogTarget,
): Promise<CalendarLogResult> {
  const { client } = run;
  const { id: eventId, calendarId, startTime, endTime } = block;
  if (!isIdSet(calendarId)) return NOT_LOGGED;
  const logger = useLogger();
  const minutes = Math.max(1, durationMsToMinutes(endTime - startTime));
  const about = aboutBlock(block, run);
  const payload = {
    ...(target.taskId ? { taskId: target.taskId } : { projectId: target.projectId }),
    minutes,
    date: about.day.date,
    startTime: formatServiceClock(timestampToMinuteOfDay(startTime)),
  };
  void logger.info('TimeAssistant', 'Logging a time block', { eventId });
  const { timeLogId } = await useSentLogs().track({ ...about, payload }, async () => {
    const path = `projects/api/v3/calendars/${pathSegment(calendarId)}/events/${pathSegment(eventId)}/timeblock/time.json`;
    const isBillable = block.timeBlock?.isBillable === true;
    const { response } = await client.post<TimeBlockLog>(path, { timelog: { isBillable } });
    return { timeLogId: timelogIdFromResponse(response) };
  });
  pageBridge().broadcastTimeLogged?.();

  if (block.type === 'ai') {
    // What a person has worked on is nobody's proposal any more.
    await client
      .patch(eventUrl(calendarId, eventId), { event: { type: 'default' } })
      .catch((error: unknown) => {
        const message = 'Logged an AI time block but could not make it a regular block';
        void logger.warn('TimeAssistant', message, { eventId, error: messageOf(error) });
      });
  }
  const isBillable = target.billable === true;
  return {
    logged: true,
    timelog: { id: timeLogId, minutes, isBillable, ...loggedTo(target) },
  };
}

interface TimeBlockLog {
  timelog?: { id?: ServiceId } | null;
  timeblock?: { timelog?: { id?: ServiceId } | null } | null;
  timelogId?: ServiceId | null;
  id?: ServiceId | null;
}

function timelogIdFromResponse(answer: TimeBlockLog | null): ServiceId | null {
  const { timelog, timeblock, timelogId, id } = answer ?? {};
  return [timelog?.id, timeblock?.timelog?.id, timelogId, id].find(isIdSet) ?? null;
}
