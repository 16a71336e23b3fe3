import { isIdSet, type ServiceId } from '@common/service/ids';
import type { CalendarEntry } from './records';

type LoggedBlock = Pick<CalendarEntry, 'timelog' | 'timeBlock'>;

/** Whether a time block has become logged time. */
export const isBlockLogged = ({ timelog, timeBlock }: LoggedBlock): boolean =>
  Boolean(timelog ?? timeBlock?.timelog);

/** Null also while the service hasn't told it. */
export function blockTimelogId({ timelog, timeBlock }: LoggedBlock): ServiceId | null {
  const id = timeBlock?.timelog?.id ?? timelog?.id;
  return isIdSet(id) ? id : null;
}
