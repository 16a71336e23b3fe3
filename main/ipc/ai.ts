import {
  checkSite,
  followData,
  forgetAccount,
  getState,
  session,
  takeReport,
} from '@main/ai/availability';
import { handle, listen } from '@main/shared/registration';
import type { IpcContext } from '@main/shell/contexts';

/** Whether pages may offer AI. They send their requests themselves. */
export function register({ dataManager }: Pick<IpcContext, 'dataManager'>): void {
  followData(dataManager);
  handle('ai-get-state', getState);
  handle('ai-check-site', (_event, accountUuid) => checkSite(accountUuid));
  handle('ai-claim-limit-check', (_event, accountUuid) =>
    accountUuid ? session.claimLimitCheck(accountUuid) : false,
  );
  handle('ai-report', (_event, report) => takeReport(report));
  listen('account-changed', (_event, change) => {
    void checkSite(change?.accountUuid, { force: true });
  });
  listen('account-deleted', (_event, { deletedAccountUuid }) => forgetAccount(deletedAccountUuid));
}
