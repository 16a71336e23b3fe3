import { messageOf } from '@common/errors/message-of';
import type { LiveTimer, TimerRecord, TimerSyncField } from '@common/timers/records';
import { log } from '../log';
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
  const arrived = sent.length === 0 || (await send({ ...timer, ...changes }, sent));
  const pendingSync = arrived ? held : fields;
  return {
    reached: arrived,
    changes: {
      ...changes,
      pendingSync,
      syncStatus: arrived ? 'synced' : 'error',
      ...(arrived && { lastSyncedAt: new Date().toISOString() }),
      // Nobody who logs the timer elsewhere sees this time.
      ...(!arrived && 'time' in changes && { isCountedThere: false }),
    },
  };
}

async function send(timer: TimerRecord, fields: readonly TimerSyncField[]): Promise<boolean> {
  const { lumivaneTimerId } = timer;
  if (!lumivaneTimerId) return false;
  log.info('Pushing timer changes to Lumivane', { lumivaneTimerId, fields });
  try {
    await clientForTimer(timer).updateTimer(lumivaneTimerId, {
      ...(fields.includes('description') && { description: timer.description ?? '' }),
      ...(fields.includes('time') && { seconds: Math.max(0, Math.round(Number(timer.time)) || 0) }),
    });
    return true;
  } catch (error) {
    const data = { lumivaneTimerId, fields, error: messageOf(error) };
    log.error('Failed to push timer changes to Lumivane', data);
    return false;
  }
}
