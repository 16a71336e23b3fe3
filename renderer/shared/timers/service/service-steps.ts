import { messageOf } from '@common/errors/message-of';
import { isIdSet } from '@common/service/ids';
import type { LiveTimer, ServiceTimer } from '@common/timers/records';
import { ApiError, isMaybeSaved, maybeSavedMessage, withSignInHint } from '@shared/api/api-error';
import { log } from '../log';
import { withCountThere } from '../own-time';
import type { TimerChanges } from '../timer-changes';
import type { TimerList } from '../timer-list';
import { clientForTimer, isNotFound } from './client-for-timer';
import { lostAnswers } from './lost-answers';
import { ownWrites } from './own-writes';
import { pauseThere } from './pause-there';
import { idAsNumber } from './service-timer';
import { showSyncError } from './sync-errors';

export interface StepOptions {
  /** Whoever asked tells the person. */
  quiet?: boolean;
  onFailure?: (error: unknown) => void;
}

/** Whether the service runs the timer now; an answer that got lost leaves it open. */
export type StartOutcome = 'started' | 'failed' | 'uncertain';

interface ServiceStepsOptions {
  list: Pick<TimerList, 'wasRemoved' | 'refreshRunningTimes'>;
  changes: TimerChanges;
  notifyDeleted: (name: string) => void;
}

function syncedNow({ pendingSync, active }: LiveTimer): Partial<LiveTimer> {
  // The time of a running timer waits for its end, which is no failure.
  const isBehind = pendingSync.some((field) => !(active && field === 'time'));
  return { lastSyncedAt: new Date().toISOString(), syncStatus: isBehind ? 'error' : 'synced' };
}

/** What the service is asked when a synced timer starts, stops or goes. */
export function createServiceSteps({ list, changes, notifyDeleted }: ServiceStepsOptions) {
  const { updateTimer, removeTimerLocally } = changes;
  const update = (id: string, fields: Partial<LiveTimer>) =>
    updateTimer(id, fields, { skipSync: true });
  const idsOf = ({ _id, lumivaneTimerId }: LiveTimer) => ({ timerId: _id, lumivaneTimerId });

  /** Sends what waited. Answers whether nothing waits any more. */
  function pushPending(timer: LiveTimer) {
    const { _id, isSynced, lumivaneTimerId, pendingSync } = timer;
    return isSynced && lumivaneTimerId && pendingSync.length > 0
      ? updateTimer(_id, {}, { retryPending: true, left: timer })
      : Promise.resolve(true);
  }

  /** The time that is about to take the place of the service's lacks what the timer ran there since. */
  async function countRunThere(timer: LiveTimer, id: number, until: number): Promise<void> {
    const there = await clientForTimer(timer).getTimer(id);
    if (!there) return;
    const counted = withCountThere(timer, there, until);
    await updateTimer(timer._id, counted, { skipSync: true, left: timer });
  }

  /** Answers whether the service was asked to run it. */
  async function resume(timer: LiveTimer, id: number, isLeft: () => boolean): Promise<boolean> {
    const pressedAt = Date.now();
    // A pause that is still on its way must not end this run.
    const mustWait = ownWrites.isUnderWay(id) || Boolean(timer.pausedAt);
    await ownWrites.settled(id);
    // It gave way here but still runs there, and would go on counting from that start.
    if (timer.pausedAt) await clientForTimer(timer).pauseTimer(id);
    else if (timer.pendingSync.includes('time') && !timer.active) {
      await countRunThere(timer, id, pressedAt);
    }
    await pushPending(timer);
    // To other computers, it would be the one that was started last.
    if (mustWait && isLeft()) return false;
    log.info('Resuming synced timer via API', idsOf(timer));
    const { time } = timer;
    const resumed = await clientForTimer(timer).resumeTimer(id);
    // The live event that tells it may never come, and a log would begin on the day of an earlier run.
    const startedAt = resumed?.lastStartedAt || new Date().toISOString();
    // It may have run there for hours while the app was closed. What it counts from here on is added
    // to the time that it had at the press. An answer that tells none takes nothing away, nor does one
    // that is older than a time that was typed meanwhile.
    const tellsCount = resumed?.duration !== undefined && (timer.active || timer.time === time);
    list.refreshRunningTimes();
    const since = timer.active ? Date.now() : Math.max(pressedAt, Date.parse(startedAt));
    const fields: Partial<LiveTimer> = {
      ...syncedNow(timer),
      startedAt,
      restedAt: null,
      ...(tellsCount && withCountThere(timer, resumed, since)),
      ...(timer.pausedAt && { pausedAt: null }),
    };
    await updateTimer(timer._id, fields, { skipSync: true, left: timer });
    return true;
  }

  async function create(timer: LiveTimer): Promise<void> {
    const { _id: timerId, taskId, projectId, description } = timer;
    log.info('Creating and starting new synced timer via API', { timerId, taskId, projectId });
    const client = clientForTimer(timer);
    // The answer may hold no more than the id.
    const { id, timer: created } = await client.createTimer({ taskId, projectId, description });
    // It may be there, but nothing here could name it.
    if (!id) throw new ApiError('Lumivane did not return the new timer', { maybeSaved: true });
    const details = await client.getTimer(id).catch((error: unknown) => {
      const data = { timerId, lumivaneTimerId: id, error: messageOf(error) };
      log.warn('Created timer on Lumivane but could not fetch its details', data);
      return undefined;
    });
    const known: Partial<ServiceTimer> = details ?? created ?? {};
    const now = new Date().toISOString();
    list.refreshRunningTimes();
    // The service counts from 0, and must not take the time that is here already.
    const there = { id, running: true, duration: 0, ...known };
    const { time: _time, ...waiting } = withCountThere(timer, there);
    const linked = {
      ...waiting,
      lumivaneTimerId: idAsNumber(id),
      taskId: known.taskId || taskId,
      projectId: known.projectId || projectId,
      lastSyncedAt: now,
      syncStatus: 'synced',
      startedAt: known.lastStartedAt || now,
      restedAt: null,
    } satisfies Partial<LiveTimer>;
    // What was deleted meanwhile must not stay there.
    if (list.wasRemoved(timerId)) await remove({ ...timer, ...linked }, {});
    else await updateTimer(timerId, linked, { skipSync: true, left: timer });
    const data = { timerId, lumivaneTimerId: id };
    log.info('Created and synced new timer with Lumivane', data);
    // Typed since.
    if (timer.description !== description) {
      void updateTimer(timerId, {}, { pushFields: ['description'] });
    }
  }

  async function startFailed(
    timer: LiveTimer,
    error: unknown,
    { quiet, onFailure }: StepOptions,
  ): Promise<void> {
    const { _id, name, lumivaneTimerId } = timer;
    if (lumivaneTimerId && isNotFound(error)) {
      log.info('Timer not found in Lumivane (404) - removing local timer', idsOf(timer));
      if (await removeTimerLocally(_id)) notifyDeleted(name);
      return;
    }
    lostAnswers.note(error);
    const data = { ...idsOf(timer), error: messageOf(error) };
    log.error('Error starting synced timer via API', data);
    await update(_id, { syncStatus: 'error' });
    console.error('Failed to start synced timer on Lumivane:', error);
    onFailure?.(error);
    if (quiet) return;
    const what = lumivaneTimerId ? `The start of "${name}"` : `The timer "${name}"`;
    showSyncError(
      isMaybeSaved(error)
        ? maybeSavedMessage(what)
        : withSignInHint(
            `Couldn't start "${name}" on Lumivane. Check your connection and try again.`,
            error,
          ),
    );
  }

  async function remove(timer: LiveTimer, { quiet }: StepOptions): Promise<boolean> {
    const { _id, name, lumivaneTimerId } = timer;
    if (!lumivaneTimerId) return true;
    log.info('Deleting synced timer via API', idsOf(timer));
    try {
      await clientForTimer(timer).deleteTimer(lumivaneTimerId);
      return true;
    } catch (error) {
      if (isNotFound(error)) {
        const message = 'Timer not found in Lumivane (404) - proceeding with local deletion';
        log.info(message, idsOf(timer));
        return true;
      }
      lostAnswers.note(error);
      const data = { ...idsOf(timer), error: messageOf(error) };
      log.error('Error deleting synced timer via API', data);
      await update(_id, { syncStatus: 'error' });
      console.error('Failed to delete synced timer:', error);
      if (!quiet) {
        showSyncError(
          withSignInHint(
            `Couldn't delete "${name}" on Lumivane, so it was kept. Check your connection and try again.`,
            error,
          ),
        );
      }
      return false;
    }
  }

  return {
    pushPending,

    /** `isLeft`: somebody has gone on to another timer. */
    async start(
      timer: LiveTimer,
      options: StepOptions,
      isLeft: () => boolean,
    ): Promise<StartOutcome> {
      const { _id, name, taskId, projectId, lumivaneTimerId } = timer;
      if (!lumivaneTimerId && !(isIdSet(taskId) && isIdSet(projectId))) {
        log.error('Synced timer missing required fields', {
          timerId: _id,
          hasLumivaneTimerId: false,
          hasTaskId: isIdSet(taskId),
          hasProjectId: isIdSet(projectId),
        });
        const message = `Couldn't start "${name}" on Lumivane because it has no task. Edit the timer and choose its task.`;
        options.onFailure?.(new Error(message));
        if (!options.quiet) showSyncError(message);
        return 'failed';
      }
      try {
        if (!lumivaneTimerId) await create(timer);
        else if (!(await resume(timer, lumivaneTimerId, isLeft))) return 'failed';
        return 'started';
      } catch (error) {
        await startFailed(timer, error, options);
        return isMaybeSaved(error) ? 'uncertain' : 'failed';
      }
    },

    async pause(timer: LiveTimer, { quiet, onFailure }: StepOptions): Promise<boolean> {
      const { _id, name, lumivaneTimerId } = timer;
      if (!lumivaneTimerId) return true;
      log.info('Pausing synced timer via API', idsOf(timer));
      try {
        const paused = await pauseThere(timer, lumivaneTimerId);
        list.refreshRunningTimes();
        const counted = paused && withCountThere(timer, paused);
        await update(_id, { ...syncedNow(timer), ...counted });
        return true;
      } catch (error) {
        if (isNotFound(error)) {
          const message = 'Timer not found in Lumivane (404) - proceeding with local stop';
          log.info(message, idsOf(timer));
          return true;
        }
        lostAnswers.note(error);
        log.error('Error pausing synced timer via API', {
          ...idsOf(timer),
          error: messageOf(error),
        });
        await update(_id, { syncStatus: 'error' });
        console.error('Failed to pause synced timer:', error);
        onFailure?.(error);
        if (!quiet) {
          showSyncError(
            isMaybeSaved(error)
              ? maybeSavedMessage(`The pause of "${name}"`)
              : withSignInHint(
                  `Couldn't pause "${name}" on Lumivane. It's still running there. Check your connection and try again.`,
                  error,
                ),
          );
        }
        return false;
      }
    },

    /** Undefined when the service can't be asked. */
    async isPaused(timer: LiveTimer): Promise<boolean | undefined> {
      if (!timer.lumivaneTimerId) return false;
      const client = clientForTimer(timer);
      const known = await client.getTimer(timer.lumivaneTimerId).catch(() => undefined);
      return known && !known.running;
    },

    remove,
  };
}

export type ServiceSteps = ReturnType<typeof createServiceSteps>;
