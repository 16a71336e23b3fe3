import type { SelectedTask } from '@common/tasks/records';
import { readTypedDuration } from '@common/time-logging/typed-duration';
import type { NewTimerForm } from '@common/timers/records';

/** A duration as it is typed. */
export interface TimeTexts {
  hours: string;
  minutes: string;
  seconds: string;
}

/** What people fill in for a new timer. */
export interface TimerForm {
  name: string;
  task: SelectedTask | null;
  time: TimeTexts;
  startsNow: boolean;
  isSynced: boolean;
}

export const emptyTimerForm = (): TimerForm => ({
  name: '',
  task: null,
  time: { hours: '', minutes: '', seconds: '' },
  startsNow: false,
  isSynced: false,
});

/** Whether the form is as it was when it opened empty. */
export function isTimerFormEmpty({ name, task, time, startsNow, isSynced }: TimerForm): boolean {
  return !(name || task || time.hours || time.minutes || time.seconds || startsNow || isSynced);
}

/** Japanese keyboards write wide ones. */
const LEADING_NUMBER = /^\s*([-+]?\p{Nd}*(?:[.,．，]\p{Nd}+)?)/u;

/** "1,5" is one and a half, "90" counts 90, and what begins with no number counts nothing. */
const leadingNumber = (text: string): number =>
  Number(LEADING_NUMBER.exec(text)?.[1]?.normalize('NFKC').replace(',', '.')) || 0;

/** As in 1:45 and 1 45, or 01:45:30, as timers show and copy it. */
const CLOCK = /^\s*(\p{Nd}+)[:：\s]+(\p{Nd}+)(?:[:：](\p{Nd}+))?\s*$/u;
const FOUR_DIGITS = /^\s*(\p{Nd}{2})(\p{Nd}{2})\s*$/u;
const HOURS_ALONE = /^\s*\p{Nd}+\s*(?:h\p{L}*\s*)?$/iu;

/**
 * Whole seconds, never below 0. A whole time in the hours, as in 1:45, 1,5 or 90m, is all that counts:
 * the other fields still hold what was there before.
 */
export function secondsOf({ hours, minutes, seconds }: TimeTexts): number {
  const [, ofHours, ofMinutes = '', ofSeconds = ''] =
    CLOCK.exec(hours) ?? FOUR_DIGITS.exec(hours) ?? [];
  if (ofHours) return secondsOf({ hours: ofHours, minutes: ofMinutes, seconds: ofSeconds });
  const whole = HOURS_ALONE.test(hours) ? 0 : readTypedDuration(hours);
  if (whole) return whole * 60;
  const total = leadingNumber(hours) * 3600 + leadingNumber(minutes) * 60 + leadingNumber(seconds);
  return Math.max(0, Math.round(total));
}

export function timeTextsOf(seconds: number): TimeTexts {
  return {
    hours: String(Math.floor(seconds / 3600)),
    minutes: String(Math.floor(seconds / 60) % 60),
    seconds: String(Math.floor(seconds) % 60),
  };
}

export function newTimerFormOf({ name, task, time, startsNow, isSynced }: TimerForm): NewTimerForm {
  return {
    name,
    task,
    time: secondsOf(time),
    description: '',
    autoStart: startsNow,
    syncWithLumivane: isSynced,
  };
}
