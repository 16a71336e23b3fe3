import type { ReminderSettings, TrackingSchedule, WorkingHours } from '../settings/records';

export const DEFAULT_WORKING_HOURS: Readonly<WorkingHours> = {
  startTime: '09:00',
  endTime: '17:30',
  daysOfWeek: [1, 2, 3, 4, 5],
};

export const DEFAULT_REMINDER_SETTINGS: Readonly<ReminderSettings> = {
  ...DEFAULT_WORKING_HOURS,
  intervalMinutes: 30,
  nothingTrackedEnabled: false,
  nothingTrackedAfterMinutes: 60,
};

/** The recording schedule that nobody had to choose, before recording followed the working hours. */
export const LEGACY_TRACKING_SCHEDULE_DEFAULTS: Readonly<WorkingHours> = {
  startTime: '09:00',
  endTime: '17:00',
  daysOfWeek: [1, 2, 3, 4, 5],
};

export type WorkingHoursProblem = 'time' | 'order' | 'days';

export const WORKING_HOURS_MESSAGES: Readonly<Record<WorkingHoursProblem, string>> = {
  time: 'Enter a start and an end time.',
  order: 'The end time has to be after the start time.',
  days: 'Pick at least one working day.',
};

export type WorkingHoursSource = 'stored' | 'reminders' | 'timeAssistant' | 'default';

/** The settings that working hours are found in, the newest first. */
interface HoursSettings {
  workingHours?: unknown;
  reminders?: unknown;
  timeAssistantTrackingSchedule?: unknown;
}

/** Minutes after midnight of a text "HH:MM", or null. */
export function parseTimeOfDay(text: unknown): number | null {
  const match = typeof text === 'string' ? /^(\d\d):(\d\d)$/.exec(text) : null;
  if (!match) return null;
  const [hours, minutes] = [Number(match[1]), Number(match[2])];
  return hours < 24 && minutes < 60 ? hours * 60 + minutes : null;
}

function normalizeDays(days: unknown): number[] | null {
  if (!Array.isArray(days)) return null;
  const valid = days.filter((day): day is number => Number.isInteger(day) && day >= 0 && day <= 6);
  return [...new Set(valid)].sort((a, b) => a - b);
}

function fieldsOf(value: unknown): Record<string, unknown> {
  return typeof value === 'object' && value !== null ? { ...value } : {};
}

function isInOrder(startTime: unknown, endTime: unknown): boolean {
  const [start, end] = [parseTimeOfDay(startTime), parseTimeOfDay(endTime)];
  return start !== null && end !== null && end > start;
}

export function workingHoursProblem(hours: unknown): WorkingHoursProblem | null {
  const { startTime, endTime, daysOfWeek } = fieldsOf(hours);
  if (parseTimeOfDay(startTime) === null || parseTimeOfDay(endTime) === null) return 'time';
  if (!isInOrder(startTime, endTime)) return 'order';
  return normalizeDays(daysOfWeek)?.length ? null : 'days';
}

export function isValidWorkingHours(hours: unknown): hours is WorkingHours {
  return workingHoursProblem(hours) === null;
}

export function sameHours(a: WorkingHours, b: WorkingHours): boolean {
  return (
    a.startTime === b.startTime &&
    a.endTime === b.endTime &&
    String(normalizeDays(a.daysOfWeek)) === String(normalizeDays(b.daysOfWeek))
  );
}

/** The number of working days, or null when there are none. */
export function workingDaysPerWeek(hours: WorkingHours | null | undefined): number | null {
  return normalizeDays(hours?.daysOfWeek)?.length || null;
}

/** Reads stored reminder settings; whatever doesn't fit takes its default. */
export function normalizeReminderSettings(value: unknown): ReminderSettings {
  const given = fieldsOf(value);
  const defaults = DEFAULT_REMINDER_SETTINGS;
  const minutes = (given: unknown, fallback: number) =>
    typeof given === 'number' && Number.isInteger(given) && given >= 5 && given <= 480
      ? given
      : fallback;
  const time = (given: unknown, fallback: string) =>
    typeof given === 'string' && parseTimeOfDay(given) !== null ? given : fallback;

  const startTime = time(given.startTime, defaults.startTime);
  const endTime = time(given.endTime, defaults.endTime);
  const inOrder = isInOrder(startTime, endTime);
  return {
    intervalMinutes: minutes(given.intervalMinutes, defaults.intervalMinutes),
    startTime: inOrder ? startTime : defaults.startTime,
    endTime: inOrder ? endTime : defaults.endTime,
    daysOfWeek: normalizeDays(given.daysOfWeek) ?? [...defaults.daysOfWeek],
    nothingTrackedEnabled: given.nothingTrackedEnabled === true,
    nothingTrackedAfterMinutes: minutes(
      given.nothingTrackedAfterMinutes,
      defaults.nothingTrackedAfterMinutes,
    ),
  };
}

/**
 * Reminders and recording share one set of hours. Settings of older versions have none, and take
 * them from whichever of the two former schedules the user had changed.
 */
export function resolveWorkingHours(settings: HoursSettings | null | undefined): {
  workingHours: WorkingHours;
  source: WorkingHoursSource;
} {
  const { workingHours, reminders, timeAssistantTrackingSchedule: tracking } = settings ?? {};
  if (isValidWorkingHours(workingHours)) {
    return { workingHours: hoursAlone(workingHours), source: 'stored' };
  }
  if (typeof reminders === 'object' && reminders !== null) {
    const hours = hoursAlone(normalizeReminderSettings(reminders));
    if (hours.daysOfWeek.length && !sameHours(hours, DEFAULT_WORKING_HOURS)) {
      return { workingHours: hours, source: 'reminders' };
    }
  }
  if (isValidWorkingHours(tracking)) {
    const wasChosen =
      fieldsOf(tracking).enabled === true ||
      !sameHours(tracking, LEGACY_TRACKING_SCHEDULE_DEFAULTS);
    if (wasChosen) return { workingHours: hoursAlone(tracking), source: 'timeAssistant' };
  }
  return { workingHours: hoursAlone(DEFAULT_WORKING_HOURS), source: 'default' };
}

function hoursAlone({ startTime, endTime, daysOfWeek }: WorkingHours): WorkingHours {
  return { startTime, endTime, daysOfWeek: normalizeDays(daysOfWeek) ?? [] };
}

export function workingHoursOf(settings: HoursSettings | null | undefined): WorkingHours {
  return resolveWorkingHours(settings).workingHours;
}

/** The reminder settings with the working hours in place of the older hours of their own. */
export function reminderScheduleOf(reminders: unknown, workingHours: unknown): ReminderSettings {
  return normalizeReminderSettings({ ...fieldsOf(reminders), ...workingHoursOf({ workingHours }) });
}

/** When the Time Assistant records: in the working hours, when its own schedule is switched on. */
export function trackingScheduleOf(schedule: unknown, workingHours: unknown): TrackingSchedule {
  return { enabled: fieldsOf(schedule).enabled === true, ...workingHoursOf({ workingHours }) };
}
