import type { ReminderSettings } from '@common/settings/records';
import {
  isWithinWorkingHours,
  nextNothingTrackedAt,
  nextStartReminderAt,
  type DayOffTest,
} from '@common/timers/reminder-times';
import { localDateKey } from '@common/timers/totals';

/** The longest delay that a timeout keeps; a longer one would fire at once. */
export const MAX_TIMEOUT_MS = 2 ** 31 - 1;

interface ArmedReminder {
  at: number;
  kind: 'start' | 'nothing-tracked';
}

type Timeout = ReturnType<typeof setTimeout>;

interface ReminderSchedulerOptions {
  getSettings(): { startEnabled: boolean; schedule: ReminderSettings };
  hasActiveTimer(): boolean;
  onStartReminder(): void;
  onNothingTracked(): void;
  isTrackedToday(): Promise<boolean>;
  isDayOff?: DayOffTest;
  now?: () => number;
  setTimer?: (callback: () => void, ms: number) => Timeout;
  clearTimer?: (timeout: Timeout) => void;
  /** The day whose nothing-tracked reminder has had its turn. */
  loadFiredDateKey?: () => string | null;
  saveFiredDateKey?: (dayKey: string) => void;
}

/** One timeout for the earlier of the two reminders, and none while a timer runs. */
export function createReminderScheduler({
  getSettings,
  hasActiveTimer,
  onStartReminder,
  onNothingTracked,
  isTrackedToday,
  isDayOff = () => false,
  now = Date.now,
  setTimer = setTimeout,
  clearTimer = clearTimeout,
  loadFiredDateKey = () => null,
  saveFiredDateKey = () => {},
}: ReminderSchedulerOptions) {
  let lastActivity = now();
  /** The last day on which a timer ran. */
  let trackedDay: string | null = null;
  /** Unknown until a reminder is due: the first look into the window's memory takes long. */
  let firedDay: string | null | undefined;
  let armed: (ArmedReminder & { timer: Timeout }) | null = null;
  let isDisposed = false;

  const today = (): string => localDateKey(now());

  const isKnownDayOff: DayOffTest = (dayKey) => {
    try {
      return isDayOff(dayKey) === true;
    } catch {
      return false;
    }
  };

  function startDueAt(): number | null {
    const { startEnabled, schedule } = getSettings();
    if (!startEnabled) return null;
    const time = now();
    // A clock that was set back leaves the last activity in the future.
    lastActivity = Math.min(lastActivity, time);
    const due = nextStartReminderAt(lastActivity, schedule, isKnownDayOff);
    const isMissed =
      due !== null && due <= time && !isWithinWorkingHours(time, schedule, isKnownDayOff);
    return isMissed ? nextStartReminderAt(time, schedule, isKnownDayOff) : due;
  }

  function nothingTrackedDueAt(): number | null {
    if (trackedDay === today()) return null;
    return nextNothingTrackedAt(now(), getSettings().schedule, firedDay ?? null, isKnownDayOff);
  }

  const isDue = (at: number | null): at is number => at !== null && at <= now();

  function disarm(): void {
    if (armed) clearTimer(armed.timer);
    armed = null;
  }

  function rearm(): void {
    disarm();
    if (isDisposed || hasActiveTimer()) return;
    const [start, nothingTracked] = [startDueAt(), nothingTrackedDueAt()];
    if (start !== null && (nothingTracked === null || start <= nothingTracked)) arm(start, 'start');
    else if (nothingTracked !== null) arm(nothingTracked, 'nothing-tracked');
  }

  function arm(at: number, kind: ArmedReminder['kind']): void {
    const delay = Math.min(MAX_TIMEOUT_MS, Math.max(0, at - now()));
    armed = { at, kind, timer: setTimer(() => void fire(), delay) };
  }

  async function fire(): Promise<void> {
    armed = null;
    if (isDisposed || hasActiveTimer()) return;
    if (firedDay === undefined) firedDay = loadFiredDateKey();
    const nothingTracked = nothingTrackedDueAt();
    if (isDue(nothingTracked)) await considerNothingTracked(nothingTracked);
    if (!isDisposed && !hasActiveTimer() && isDue(startDueAt())) {
      lastActivity = now();
      onStartReminder();
    }
    rearm();
  }

  async function considerNothingTracked(dueAt: number): Promise<void> {
    firedDay = localDateKey(dueAt);
    saveFiredDateKey(firedDay);
    const isTracked = await isTrackedToday().catch(() => true);
    if (!isTracked && !isDisposed && !hasActiveTimer() && trackedDay !== today()) {
      onNothingTracked();
    }
  }

  return {
    rearm,
    noteTimeLogged(): void {
      lastActivity = now();
      rearm();
    },
    noteTimerStateChanged(active: boolean): void {
      if (active) trackedDay = today();
      lastActivity = now();
      rearm();
    },
    armedFor: (): ArmedReminder | null => armed && { at: armed.at, kind: armed.kind },
    dispose(): void {
      isDisposed = true;
      disarm();
    },
  };
}
