import type { LiveTimer } from '@common/timers/records';
import { isMaybeSaved, maybeSavedMessage, withSignInHint } from '@shared/api/api-error';
import type { useTimerStore } from '@shared/timers/timer-store';
import {
  IDLE_ENTRY_NAME,
  idleEntryDescription,
  staleMessage,
  type StaleReason,
} from './idle-choices';
import {
  IDLE_CHOICE,
  type IdleChoice,
  type IdleChoiceResult,
  type IdleEntry,
  type IdlePrompt,
} from './idle-records';

type TimerStore = ReturnType<typeof useTimerStore>;
type AwaySpan = Pick<IdlePrompt, 'since' | 'until'>;

/** More than that, and somebody else changed the timer. */
const TIME_SLACK_S = 5;

/** Does to one timer's away time what the person chose, unless the timer is not what it was. */
export async function applyIdleChoice(
  store: TimerStore,
  entry: IdleEntry,
  choice: IdleChoice,
  { since, until }: AwaySpan,
): Promise<IdleChoiceResult> {
  if (choice === IDLE_CHOICE.KEEP) return { status: 'kept' };
  const reason = staleReason(store, entry, since);
  if (reason) return stale(entry, reason);
  if (entry.isSynced) {
    return choice === IDLE_CHOICE.STOP_AT_IDLE
      ? stopOnService(store, entry, since)
      : { status: 'kept' };
  }
  switch (choice) {
    case IDLE_CHOICE.DISCARD:
      await store.stopTimer(entry._id, false, { stoppedAt: since });
      return { status: 'applied' };
    case IDLE_CHOICE.DISCARD_CONTINUE:
      return takeOff(store, entry, { since, until });
    case IDLE_CHOICE.LOG_ENTRY:
      return moveToOwnTimer(store, entry, { since, until });
    default:
      return { status: 'kept' };
  }
}

const stale = ({ name }: IdleEntry, reason: StaleReason): IdleChoiceResult => ({
  status: 'stale',
  message: staleMessage(name, reason),
});

const failed = (message: string): IdleChoiceResult => ({ status: 'failed', message });

function staleReason(store: TimerStore, entry: IdleEntry, since: number): StaleReason | null {
  const timer = store.timers.find(({ _id }) => _id === entry._id);
  if (!timer) return missingReason(store, entry);
  if (isAnother(timer, entry)) return 'changed';
  if (!timer.active) return 'paused';
  if (entry.isSynced) return null;
  const time = store.timeAt(entry._id, since);
  if (time === null) return 'restarted';
  return Math.abs(time - (entry.timeAtIdle ?? NaN)) <= TIME_SLACK_S ? null : 'changed';
}

/** Timers of another account than the one now shown aren't deleted: local ones were paused, the others run on. */
function missingReason(store: TimerStore, { uuid, isSynced }: IdleEntry): StaleReason {
  const shown = store.listAccount();
  if (!uuid || !shown || uuid === shown) return 'gone';
  return isSynced ? 'elsewhere' : 'paused';
}

const isAnother = (timer: LiveTimer, { uuid, isSynced, lumivaneTimerId }: IdleEntry): boolean =>
  timer.uuid !== uuid ||
  timer.isSynced !== isSynced ||
  (isSynced && timer.lumivaneTimerId !== lumivaneTimerId);

async function stopOnService(
  store: TimerStore,
  entry: IdleEntry,
  since: number,
): Promise<IdleChoiceResult> {
  const { _id, name } = entry;
  const stop = await store.stopSyncedTimerAt(_id, since);
  switch (stop.status) {
    case 'stopped':
      return { status: 'applied' };
    case 'time-pending':
      return failed(
        `"${name}" was paused on Lumivane, but the idle time couldn't be taken off there yet. It's off here, and goes to Lumivane the next time you start, stop or edit the timer.`,
      );
    case 'stale':
      return stale(entry, stop.reason === 'gone' ? missingReason(store, entry) : stop.reason);
    case 'failed':
      if (stop.reason === 'check') {
        return failed(
          withSignInHint(
            `Couldn't reach Lumivane to check "${name}", so it was left running with the idle time on it. Check your connection and stop it yourself if you need to.`,
            stop.error,
          ),
        );
      }
      return failed(
        isMaybeSaved(stop.error)
          ? maybeSavedMessage(`The pause of "${name}"`)
          : withSignInHint(
              `Couldn't stop "${name}" on Lumivane. It's still running there, with the idle time on it. Check your connection and try again.`,
              stop.error,
            ),
      );
  }
}

async function takeOff(
  store: TimerStore,
  entry: IdleEntry,
  { since, until }: AwaySpan,
): Promise<IdleChoiceResult> {
  const seconds = await store.removeIdleSpan(entry._id, since, until);
  return seconds === null ? stale(entry, 'changed') : { status: 'applied' };
}

async function moveToOwnTimer(
  store: TimerStore,
  entry: IdleEntry,
  { since, until }: AwaySpan,
): Promise<IdleChoiceResult> {
  const ownTimer = await store.addTimer(
    {
      name: IDLE_ENTRY_NAME,
      description: idleEntryDescription(since, until),
      time: Math.round((until - since) / 1000),
      uuid: entry.uuid,
      isSynced: false,
    },
    false,
    { select: false, startedAt: new Date(since).toISOString() },
  );
  if (!ownTimer) {
    return failed(
      `Couldn't create the "${IDLE_ENTRY_NAME}" entry, so the time was left on "${entry.name}".`,
    );
  }
  const result = await takeOff(store, entry, { since, until });
  // Else the same time would stand on both.
  if (result.status === 'stale') await store.deleteTimer(ownTimer._id, true);
  return result;
}
