import type { TimerRecord } from '@common/timers/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { ApiError } from '@shared/api/api-error';
import { timersApi, type TimersApi } from './timers-api';

/** A timer belongs to its account also while the page shows another. */
export function clientForTimer({ uuid }: Pick<TimerRecord, 'uuid'>): TimersApi {
  if (!uuid) return timersApi;
  const account = useAccountStore().accounts.find((known) => known.uuid === uuid);
  if (!account) {
    throw new ApiError("This timer's account isn't on this computer any more", { notSent: true });
  }
  return timersApi.forAccount(account);
}

/** The service says that the timer doesn't exist. */
export function isNotFound(error: unknown): boolean {
  const { status, message } = (error ?? {}) as { status?: unknown; message?: unknown };
  return status === 404 || (typeof message === 'string' && message.includes('404'));
}
