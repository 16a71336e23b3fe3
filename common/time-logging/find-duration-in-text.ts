export interface DurationMatch {
  start: number;
  /** Exclusive. */
  end: number;
  /** As typed. */
  text: string;
  /** In a form that `parseDurationInput` reads. */
  normalized: string;
}

interface DurationPattern {
  /** Matched at one position. */
  form: RegExp;
  normalize: (first: string, second: string) => string;
  /** Before the position, it says that something else follows, such as a time of day. */
  notAfter?: RegExp;
}

const HOURS = '(?:hours|hour|hrs|hr|h)';
const MINUTES = '(?:minutes|minute|mins|min|m)';
/** After the time of day at which something began. */
const RANGE_GOES_ON = '\\s*[-–—]\\s*\\d{1,2}:|[-–—]\\d|\\s+(?:to|until|till)\\s+\\d';

const form = (source: string) => new RegExp(source, 'iy');
const hoursAndMinutes = (hours: string, minutes: string) => `${Number(hours)}h ${Number(minutes)}m`;

/** The forms of a duration, in the order in which they are tried. */
const DURATION_PATTERNS: readonly DurationPattern[] = [
  // 1h 30m, 1 hour and 30 minutes, 1 hour, 30 minutes
  {
    form: form(`(\\d{1,3})\\s*${HOURS},?\\s*(?:and\\s+)?(\\d{1,3})\\s*${MINUTES}`),
    normalize: hoursAndMinutes,
  },
  // 1h30
  { form: form('(\\d{1,3})h(\\d{1,2})(?![\\d:])'), normalize: hoursAndMinutes },
  // 1 h 30, as the French write it, but neither "1 h 12.3." nor "1 h 10 days ago"
  {
    form: form('(\\d{1,3})\\sh\\s([0-5]\\d)(?![.:/-]?\\d|\\s*days?\\b)'),
    normalize: hoursAndMinutes,
  },
  // 1.5h, 1,5h, .5 hours
  {
    form: form(`(\\d{0,3}\\.\\d{1,2}|\\d{1,3},\\d{1,2})\\s*${HOURS}`),
    normalize: (hours) => (hours.startsWith('.') ? `0${hours}` : hours.replace(',', '.')),
  },
  { form: form(`(\\d{1,3})\\s*${HOURS}`), normalize: (hours) => `${Number(hours)}h` },
  { form: form(`(\\d{1,4})\\s*${MINUTES}`), normalize: (minutes) => `${Number(minutes)}m` },
  // 1:30, but neither "at 1:30" nor "1:30 pm" nor "9:00-10:30"
  {
    form: form(`(\\d{1,2}):([0-5]\\d)(?!\\s*(?:[ap]m|[ap]\\.m)|${RANGE_GOES_ON})`),
    normalize: (hours, minutes) => `${Number(hours)}:${minutes}`,
    notAfter: /(?:\b(?:at|from|until|till|to|by)\s*|:\d\d\s*[-–—]\s*|\d[–—])$/i,
  },
  { form: form('half\\s+(?:an\\s+)?hour'), normalize: () => '30m' },
  // But not "a quarter of an hour".
  { form: form('(?:an|one)\\s+hour'), normalize: () => '1h', notAfter: /\bof\s+$/i },
];

/** Where no number or word is under way. */
const POSSIBLE_START = /(?<![\p{L}\p{N}.:/-]|\d,)[\d.aho]/giu;
const STARTS_WITH_LETTER_OR_DIGIT = /^[\p{L}\p{N}]/u;

/** The first duration in a text such as "1h 30m design review". */
export function findDurationInText(text: string): DurationMatch | null {
  for (const { index: start } of text.matchAll(POSSIBLE_START)) {
    for (const { form, normalize, notAfter } of DURATION_PATTERNS) {
      form.lastIndex = start;
      const [found, first = '', second = ''] = form.exec(text) ?? [];
      if (found === undefined) continue;
      const end = start + found.length;
      if (STARTS_WITH_LETTER_OR_DIGIT.test(text.slice(end))) continue;
      if (notAfter?.test(text.slice(0, start))) continue;
      return { start, end, text: found, normalized: normalize(first, second) };
    }
  }
  return null;
}
