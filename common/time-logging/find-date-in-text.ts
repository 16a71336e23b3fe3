import { addDays, daysBetween, startOfDay } from '../time/days';
import { tsToLocalDateStr } from '../time/local-day';
import { parseTypedDate } from '../time/typed-date';

export interface DateReading {
  /** The account's, for dates in digits. */
  dateFormat: string;
  /** Only its local day counts. */
  today: Date;
}

interface DateMatch {
  /** Local "YYYY-MM-DD". */
  date: string;
  /** The words that name it, as typed. */
  text: string;
}

interface DateForm {
  pattern: RegExp;
  dayOf: (match: RegExpExecArray, reading: DateReading) => Date | null;
}

const MOST_DAYS_AGO = 366;
const WEEKDAYS = ['sun', 'mon', 'tue', 'wed', 'thu', 'fri', 'sat'];

const daysBefore = (today: Date, days: number) => addDays(startOfDay(today), -days);

/** The forms of a day, in the order in which they are tried. */
const DATE_FORMS: readonly DateForm[] = [
  {
    pattern: /\bday\s+before\s+yesterday\b/i,
    dayOf: (_, { today }) => daysBefore(today, 2),
  },
  { pattern: /\byesterday\b/i, dayOf: (_, { today }) => daysBefore(today, 1) },
  { pattern: /\btoday\b/i, dayOf: (_, { today }) => today },
  {
    pattern: /\b(\d{1,3})\s+days?\s+ago\b/i,
    dayOf: ([, days], { today }) => daysBefore(today, Number(days)),
  },
  // "friday", "last friday", "on fri"; without "last" or "on", short names are words: "sat".
  {
    pattern:
      /\b(?:(last|on)\s+)?(sun|mon|tues|wednes|thurs|fri|satur)day\b|\b(last|on)\s+(sun|mon|tues?|wed|thu(?:rs?)?|fri|sat)\b/i,
    dayOf: ([, nameLead, name, shortLead, shortName = name ?? ''], { today }) =>
      lastWeekday(today, shortName, /last/i.test(nameLead ?? shortLead ?? '')),
  },
  {
    pattern:
      /(?<![\d.:/-])(?:\d{4}-\d{1,2}-\d{1,2}|\d{1,2}[/-]\d{1,2}(?:[/-]\d{2,4})?|\d{1,2}\.\d{1,2}\.\d{2,4})(?![\d.:/-])/,
    dayOf: ([typed], { dateFormat, today }) =>
      parseTypedDate(typed, /^\d{4}/.test(typed) ? 'YYYY-MM-DD' : dateFormat, today),
  },
];

function lastWeekday(today: Date, name: string, isBeforeToday: boolean): Date {
  const weekday = WEEKDAYS.indexOf(name.slice(0, 3).toLowerCase());
  const days = (today.getDay() - weekday + 7) % 7;
  return daysBefore(today, days === 0 && isBeforeToday ? 7 : days);
}

/** Whether time can have been worked on that day: up to a year ago, and not ahead. */
export function isRecentDay(date: Date | null, today: Date): date is Date {
  const daysAgo = date ? daysBetween(date, today) : NaN;
  return daysAgo >= 0 && daysAgo <= MOST_DAYS_AGO;
}

/**
 * The past day that a text names. The first form whose words occur decides, also when its day is
 * refused: "400 days ago" must not give way to a number later in the text.
 */
export function findDateInText(text: string, reading: DateReading): DateMatch | null {
  for (const { pattern, dayOf } of DATE_FORMS) {
    const match = pattern.exec(text);
    if (!match) continue;
    const date = dayOf(match, reading);
    if (!isRecentDay(date, reading.today)) return null;
    return { date: tsToLocalDateStr(date.getTime()), text: match[0] };
  }
  return null;
}
