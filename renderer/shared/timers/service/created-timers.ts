import type { LiveTimer, TimerCreation, TimerRecord } from '@common/timers/records';
import { waitingTime } from '../own-time';
import type { TimerChanges } from '../timer-changes';
import type { TimerList } from '../timer-list';
import { loadedTimer, type AddOptions } from '../timer-record';
import type { TimerRuns } from '../timer-runs';
import type { ServiceRecords } from './service-records';
import { idAsNumber } from './service-timer';

type AddTimer = (fields: Partial<TimerRecord>, options: AddOptions) => Promise<LiveTimer | null>;

interface CreatedTimersOptions {
  list: Pick<TimerList, 'find'>;
  records: Pick<ServiceRecords, 'findTimerByLumivaneId' | 'activateRunningTimer'>;
  changes: Pick<TimerChanges, 'updateTimer'>;
  runs: Pick<TimerRuns, 'followCreation' | 'settleCreation' | 'isWanted'>;
  addTimer: AddTimer;
  storeTimerForAccount: AddTimer;
  /** The account of the list, once it isn't on its way to another one. */
  settledAccount: () => Promise<string | null>;
}

/** What was typed for a timer that a live event has brought already. */
const typedFields = (
  { name, time }: Partial<TimerRecord>,
  known: TimerRecord,
): Partial<TimerRecord> => ({
  name,
  ...(time && { time: known.time + time, ...waitingTime(known, time) }),
});

/**
 * Takes in a timer that the service has created for a form. Its id there says whether it is here already,
 * and it runs unless another one was started since the press. Answers whether it is stored.
 */
export function createCreatedTimers(options: CreatedTimersOptions) {
  const { list, records, changes, runs, addTimer, storeTimerForAccount, settledAccount } = options;

  async function addToList(
    timer: Partial<TimerRecord>,
    creation: TimerCreation,
  ): Promise<LiveTimer | null> {
    const { lumivaneTimerId, uuid, startedAt } = timer;
    const known = lumivaneTimerId && uuid && records.findTimerByLumivaneId(lumivaneTimerId, uuid);
    if (!known) {
      runs.followCreation(creation);
      return addTimer(timer, { select: runs.isWanted(creation.id), startedAt });
    }
    await records.activateRunningTimer(known._id);
    // The service keeps its own count until the timer pauses, and gets the typed time then.
    await changes.updateTimer(known._id, typedFields(timer, known));
    return known;
  }

  async function store(timer: Partial<TimerRecord>): Promise<LiveTimer | null> {
    const { lumivaneTimerId, uuid, startedAt } = timer;
    const stored = await window.desktop.dbLoadTimers({ uuid });
    const known = stored.find((one) => idAsNumber(one.lumivaneTimerId) === lumivaneTimerId);
    if (!known) return storeTimerForAccount(timer, { startedAt });
    await window.desktop.dbEditTimer({ _id: known._id, ...typedFields(timer, known) });
    return loadedTimer(known, Date.now());
  }

  return async function addCreatedTimer(
    timer: Partial<TimerRecord>,
    creation: TimerCreation,
  ): Promise<boolean> {
    const shown = await settledAccount();
    const isShown = !timer.uuid || !shown || timer.uuid === shown;
    const added = await (isShown ? addToList(timer, creation) : store(timer));
    runs.settleCreation(creation.id, list.find(added?._id) ?? added ?? undefined);
    return added !== null;
  };
}
