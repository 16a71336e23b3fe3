import type { SuggestedLog } from './records';

/** Whether a suggestion's time is on the service already. */
export const isLogged = ({
  status,
  timeLogId,
}: Partial<Pick<SuggestedLog, 'status' | 'timeLogId'>>): boolean =>
  status === 'logged' || Boolean(timeLogId);
