import type { ServiceId } from '../service/ids';

/** Whether the time of a suggestion, or of a calendar entry, is on the service already. */
export const isLogged = ({
  status,
  timeLogId,
}: {
  status?: string | null;
  timeLogId?: ServiceId | null;
}): boolean => status === 'logged' || Boolean(timeLogId);
