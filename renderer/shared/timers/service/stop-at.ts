import { messageOf } from '@common/errors/message-of';
import type { LiveTimer } from '@common/timers/records';
import { log } from '../log';
import type { TimerChanges, UpdateOptions } from '../timer-changes';
import type { TimerList } from '../timer-list';
import type { TimerRuns } from '../timer-runs';
import { clientForTimer, isNotFound } from './client-for-timer';

export type SyncedStopResult =
  | { status: 'stale'; reason: 'gone' | 'changed' | 'paused' | 'restarted' }
  | { status: 'failed'; reason: 'check' | 'pause'; error: unknown }
  | { status: 'stopped' | 'time-pending'; seconds: number };

interface StopAtOptions {
  list: TimerList;
  runs: TimerRuns;
  changes: TimerChanges;
  timeAt: (id: string, instant: number) => number | null;
}

const stale = (reason: 'gone' | 'changed' | 'paused' | 'restarted'): SyncedStopResult => ({
  status: 'stale',
  reason,
});

/** Stops a synced timer where the person went away, unless it has become another's run since. */
export function createStopAt({ list, runs, changes, timeAt }: StopAtOptions) {
  async function readRun(
    timer: LiveTimer,
    id: number,
  ): Promise<SyncedStopResult | { from: number; counted: number }> {
    try {
      const serviceTimer = await clientForTimer(timer).getTimer(id);
      if (!serviceTimer) return stale('gone');
      if (!serviceTimer.running) return stale('paused');
      return {
        from: Date.parse(serviceTimer.lastStartedAt ?? ''),
        counted: Math.round(Number(serviceTimer.duration)) || 0,
      };
    } catch (error) {
      if (isNotFound(error)) return stale('gone');
      log.warn('Could not check a synced timer before stopping it at idle start', {
        timerId: timer._id,
        lumivaneTimerId: id,
        error: messageOf(error),
      });
      return { status: 'failed', reason: 'check', error };
    }
  }

  return async function stopSyncedTimerAt(id: string, instant: number): Promise<SyncedStopResult> {
    const timer = list.find(id);
    if (!timer) return stale('gone');
    if (!timer.isSynced || !timer.lumivaneTimerId) return stale('changed');
    if (!timer.active) return stale('paused');
    const run = await readRun(timer, timer.lumivaneTimerId);
    if ('status' in run) return run;
    // An unreadable start fails the comparison.
    if (!(run.from <= instant)) return stale('restarted');
    // The service hasn't got a time yet that was typed here.
    const ownTime = timer.pendingSync.includes('time') ? timeAt(id, instant) : null;
    const seconds = ownTime ?? Math.max(0, run.counted + Math.floor((instant - run.from) / 1000));

    const current = list.find(id);
    if (!current) return stale('gone');
    if (!current.active) return stale('paused');
    let failure: unknown;
    const onFailure = (error: unknown): void => void (failure = error);
    if (!(await runs.stopTimer(id, false, { quiet: true, onFailure }))) {
      return { status: 'failed', reason: 'pause', error: failure };
    }
    const options: UpdateOptions = { pushFields: ['time'], left: current };
    const reached = await changes.updateTimer(id, { time: seconds }, options);
    log.info('Stopped a synced timer at idle start', {
      timerId: id,
      seconds,
      reachedLumivane: reached,
    });
    return { status: reached ? 'stopped' : 'time-pending', seconds };
  };
}
