import { messageOf } from '@common/errors/message-of';
import { isSurelyUnlogged } from '@common/time-logging/is-surely-unlogged';
import { formatMinutes } from '@common/time/minutes-text';
import type { TimerQuery, UnconfirmedLog } from '@common/timers/records';
import { maybeSavedMessage } from '@shared/api/api-error';
import { pageBridge } from '@shared/page/page-bridge';
import { log } from './log';

/**
 * The logs of timers that may be on the service, by timer. Ask for them right before they matter: a
 * window's list of timers may hold old ones, and never writes them.
 */
export async function loadUnconfirmedLogs(
  query?: TimerQuery,
): Promise<Map<string, UnconfirmedLog>> {
  const timers = await window.desktop.dbLoadTimers(query);
  return new Map(
    timers.flatMap(({ _id, unconfirmedLog }) => (unconfirmedLog ? [[_id, unconfirmedLog]] : [])),
  );
}

async function storeUnconfirmedLog(
  timerId: string,
  unconfirmedLog: UnconfirmedLog | null,
): Promise<void> {
  try {
    await window.desktop.dbEditTimer({ _id: timerId, unconfirmedLog });
  } catch (error) {
    const data = { timerId, error: messageOf(error) };
    log.error('Error storing whether a log of the timer is confirmed', data);
  }
}

const showUnconfirmedLog = (_id: string, unconfirmedLog: UnconfirmedLog | null): void =>
  pageBridge().broadcastUnconfirmedLog?.({ _id, unconfirmedLog });

export async function keepUnconfirmedLog(
  timerId: string,
  unconfirmedLog: UnconfirmedLog | null,
): Promise<void> {
  await storeUnconfirmedLog(timerId, unconfirmedLog);
  showUnconfirmedLog(timerId, unconfirmedLog);
}

/** What nobody knows yet, as a sentence. */
export function unconfirmedLogText({ minutes, sentAt }: UnconfirmedLog): string {
  const when = new Date(sentAt).toLocaleString(undefined, {
    dateStyle: 'medium',
    timeStyle: 'short',
  });
  return maybeSavedMessage(`The ${formatMinutes(minutes)} sent on ${when}`);
}

/**
 * Sends a timer's time. The timer's record says so first: an app that ends before the answer would
 * take the time for unlogged. A sure failure takes that back, and so does settling the timer.
 */
export async function sendTimerLog(
  timerId: string,
  minutes: number,
  send: () => Promise<unknown>,
): Promise<void> {
  const earlier = await loadUnconfirmedLogs({ _id: timerId }).catch(() => null);
  const unconfirmed = { minutes, sentAt: Date.now() };
  await storeUnconfirmedLog(timerId, unconfirmed);
  try {
    await send();
  } catch (error) {
    if (isSurelyUnlogged(error)) await keepUnconfirmedLog(timerId, earlier?.get(timerId) ?? null);
    else showUnconfirmedLog(timerId, unconfirmed);
    throw error;
  }
}
