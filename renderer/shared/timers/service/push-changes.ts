import { messageOf } from '@common/errors/message-of';
import type { LiveTimer, TimerRecord, TimerSyncField } from '@common/timers/records';
import { isMaybeSaved } from '@shared/api/api-error';
import { log } from '../log';
import { uncountedOf } from '../own-time';
import { clientForTimer } from './client-for-timer';

const PUSHED_FIELDS = ['description', 'time'] as const satisfies TimerSyncField[];

export interface PushOptions {
  /** Sent also when the value is the same. */
  pushFields?: readonly TimerSyncField[];
  retryPending?: boolean;
}

export interface PushResult {
  /** The changes, with what became of them on the service. */
  changes: Partial<LiveTimer>;
  reached: boolean;
}

/** Sends what changed of a linked timer. What doesn't get there waits in `pendingSync`. */
export async function pushChanges(
  timer: LiveTimer,
  changes: Partial<LiveTimer>,
  { pushFields = [], retryPending }: PushOptions,
): Promise<PushResult> {
  const changed = PUSHED_FIELDS.filter(
    (field) => pushFields.includes(field) || (field in changes && changes[field] !== timer[field]),
  );
  if (changed.length === 0 && !retryPending) return { changes, reached: true };

  const fields = [...new Set([...timer.pendingSync, ...changed])];
  // The time of a running timer is the service's until it stops.
  const held: TimerSyncField[] = timer.active && fields.includes('time') ? ['time'] : [];
  const sent = fields.filter((field) => !held.includes(field));
  const answer = sent.length === 0 ? 'arrived' : await send({ ...timer, ...changes }, sent);
  const arrived = answer === 'arrived';
  const pendingSync = arrived ? held : fields;
  const isTimeSent = sent.includes('time');
  return {
    reached: arrived,
    changes: {
      ...changes,
      pendingSync,
      ...((isTimeSent || 'time' in changes) && {
        uncountedThere:
          isTimeSent && answer !== 'refused' ? undefined : uncountedWith(timer, changes),
      }),
      syncStatus: arrived ? 'synced' : 'error',
      ...(arrived && { lastSyncedAt: new Date().toISOString() }),
      // Nobody who logs the timer elsewhere sees this time.
      ...(pendingSync.includes('time') && 'time' in changes && { isCountedThere: false }),
    },
  };
}

/** The service counts on alike, so only a change here makes a difference. */
function uncountedWith(timer: LiveTimer, { time }: Partial<LiveTimer>): number | undefined {
  // One that gave way here gets its time there as it is.
  const before = timer.pausedAt ? undefined : uncountedOf(timer);
  return before === undefined ? undefined : before + (time ?? timer.time) - timer.time;
}

async function send(
  timer: TimerRecord,
  fields: readonly TimerSyncField[],
): Promise<'arrived' | 'refused' | 'unknown'> {
  const { lumivaneTimerId } = timer;
  if (!lumivaneTimerId) return 'refused';
  log.info('Pushing timer changes to Lumivane', { lumivaneTimerId, fields });
  try {
    await clientForTimer(timer).updateTimer(lumivaneTimerId, {
      ...(fields.includes('description') && { description: timer.description ?? '' }),
      ...(fields.includes('time') && { seconds: Math.max(0, Math.round(Number(timer.time)) || 0) }),
    });
    return 'arrived';
  } catch (error) {
    const data = { lumivaneTimerId, fields, error: messageOf(error) };
    log.error('Failed to push timer changes to Lumivane', data);
    return isMaybeSaved(error) ? 'unknown' : 'refused';
  }
}
