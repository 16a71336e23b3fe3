import type { AccountLocalisation } from './records';

/** The formats of a user whose profile can't be read. */
export const FALLBACK_FORMATS = { dateFormat: 'YYYY-MM-DD', timeFormat: 'HH:mm' } as const;

/** The user's formats as the service writes them, in the notation that the app uses. */
export function localisationOf({
  dateFormat,
  timeFormat,
  timezoneJavaRefCode,
}: AccountLocalisation): AccountLocalisation {
  return {
    dateFormat: dateFormat?.toUpperCase(),
    timeFormat: timeFormat === 'HH:MM' ? 'HH:mm' : 'h:mmA',
    timezoneJavaRefCode,
  };
}

export function isCompleteLocalisation(extra: AccountLocalisation | undefined): boolean {
  return Boolean(extra?.dateFormat && extra.timeFormat && extra.timezoneJavaRefCode);
}
