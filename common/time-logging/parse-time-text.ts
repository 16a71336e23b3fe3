import { parseDurationInput } from '../time/duration-text';
import { findDateInText, type DateReading } from './find-date-in-text';
import { findDurationInText } from './find-duration-in-text';

export interface ParsedTimeText {
  /** 0 when the text names no duration that can be logged. */
  minutes: number;
  /** As typed; empty without minutes. */
  durationText: string;
  /** Local "YYYY-MM-DD". */
  date: string | null;
  /** As typed; empty without a date. */
  dateText: string;
}

const DAY_MINUTES = 24 * 60;

export function isLoggableMinutes(value: unknown): value is number {
  return Number.isInteger(value) && Number(value) > 0 && Number(value) <= DAY_MINUTES;
}

/** Finds the duration and the day in a text such as "1h 30m design review yesterday". */
export function parseTimeText(
  input: string | null | undefined,
  { dateFormat = 'YYYY-MM-DD', today = new Date() }: Partial<DateReading> = {},
): ParsedTimeText {
  const text = input ?? '';
  const duration = findDurationInText(text);
  const typedMinutes = duration ? parseDurationInput(duration.normalized) : 0;
  const minutes = isLoggableMinutes(typedMinutes) ? typedMinutes : 0;
  // The duration's digits are no date.
  const rest = duration ? `${text.slice(0, duration.start)} ${text.slice(duration.end)}` : text;
  const day = findDateInText(rest, { dateFormat, today });
  return {
    minutes,
    durationText: minutes > 0 && duration ? duration.text : '',
    date: day?.date ?? null,
    dateText: day?.text ?? '',
  };
}
