import type { AccountRecord } from '@common/accounts/records';
import type { AccountClient } from '@shared/api/api-client';
import type { CalendarEntry, CalendarLogAction, CalendarLogResult, FilledTask } from './records';

/** One entry while its time is being logged. */
export interface LogRun {
  entry: CalendarEntry;
  action: Extract<CalendarLogAction, { kind: 'direct' }>;
  /** Whose time it is, also when the page turns to another account. */
  account: AccountRecord;
  client: AccountClient;
  /** Whether the page still shows that account. */
  isCurrent: () => boolean;
  /** Comes just before the first write on a time block. */
  onWriteSent: () => void;
  /** What the time block was given on the way. */
  filledTask?: FilledTask;
}

export const NOT_LOGGED: CalendarLogResult = { logged: false };

/** The entry isn't what the page shows any more. */
export const OUTDATED: CalendarLogResult = { logged: false, reload: true };
