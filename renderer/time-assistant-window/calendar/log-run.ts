import type { AccountRecord } from '@common/accounts/records';
import { isIdSet } from '@common/service/ids';
import type { AccountClient } from '@shared/api/api-client';
import type {
  CalendarEntry,
  CalendarLogAction,
  CalendarLogResult,
  CalendarLogTarget,
  FilledTask,
  JustLogged,
} from './records';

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

/** The target as a time log names it. */
export const loggedTo = ({
  projectId,
  projectName,
  taskId,
  taskName,
}: CalendarLogTarget): Pick<JustLogged, 'project' | 'task'> => ({
  project: isIdSet(projectId) ? { id: projectId, name: projectName } : null,
  task: isIdSet(taskId) ? { id: taskId, name: taskName } : null,
});
