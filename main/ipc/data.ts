import type { AccountEdit, AccountRecord } from '@common/accounts/records';
import { apiCache } from '@main/accounts/requests/api-cache';
import { editAccountCarryingData } from '@main/data/account-carry-over';
import { currentAccountId } from '@main/shared/account-ids';
import { keepRemovedNotes, moveAccountNotes } from '@main/notepad';
import { seedNewSettings } from '@main/data/new-settings';
import type { IpcContext } from '@main/shell/contexts';
import { isProductionBuild } from '@main/shared/build-identity';
import { handle } from '@main/shared/registration';

type Context = Pick<
  IpcContext,
  | 'dataManager'
  | 'logger'
  | 'refreshDocumentEditorAccounts'
  | 'sessionManager'
  | 'setupMenu'
  | 'tabStateManager'
  | 'tabWindowManager'
  | 'timeAssistantService'
>;

/**
 * Accounts, timers and settings for the pages. A page can hold an account's former id for a while;
 * what it asks for or stores under that id belongs to the current one.
 */
export function register(context: Context): void {
  const { dataManager, setupMenu } = context;

  const accountsChanged = async (): Promise<void> => {
    await setupMenu();
    await context.refreshDocumentEditorAccounts();
  };

  handle('db-get-accounts', (_event, query) => dataManager.getAccounts(query));
  handle('db-add-account', async (_event, account) => {
    const stored = await dataManager.addAccount(account);
    await accountsChanged();
    return stored;
  });
  handle('db-edit-account', async (_event, edit) => {
    const stored = await editAccount(edit, context);
    await accountsChanged();
    return stored;
  });
  handle('db-delete-by-id', async (_event, id) => {
    const account = await dataManager.getAccount({ _id: id });
    if (account) keepRemovedNotes(account);
    const removed = await dataManager.deleteById(id);
    await accountsChanged();
    return removed;
  });

  handle('db-load-timers', (_event, query) => dataManager.loadTimers(ofCurrentAccount(query)));
  handle('db-add-timer', (_event, timer) => dataManager.addTimer(ofCurrentAccount(timer)));
  handle('db-edit-timer', (_event, timer) => dataManager.editTimer(ofCurrentAccount(timer)));
  handle('db-save-timers', (_event, timers) =>
    dataManager.saveTimers(timers?.map((timer) => ofCurrentAccount(timer))),
  );

  handle('db-load-settings', () => dataManager.loadSettings());
  handle('db-create-settings', (_event, fields) =>
    dataManager.createSettings(seedNewSettings(fields, isProductionBuild())),
  );
  handle('db-save-settings', async (_event, patch) => {
    const selected = patch?.lastSelectedAccountUuid;
    const mapped = selected
      ? { ...patch, lastSelectedAccountUuid: currentAccountId(selected) }
      : patch;
    return stillStored(await dataManager.saveSettings(mapped), 'The settings are');
  });
}

async function editAccount(edit: AccountEdit, context: Context): Promise<AccountRecord> {
  // Read here: the context's members change while the app runs.
  const { dataManager, logger, sessionManager } = context;
  const { tabStateManager, tabWindowManager, timeAssistantService } = context;
  const former = edit._id && edit.uuid ? await dataManager.getAccount({ _id: edit._id }) : null;
  const stored = await editAccountCarryingData(edit, {
    dataManager,
    logger,
    moveAccountNotes,
    tabStateManager,
    timeAssistantService,
  });
  if (former?.uuid && edit.uuid && former.uuid !== edit.uuid) {
    apiCache.clearAccount(former.uuid);
    apiCache.clearAccount(edit.uuid);
    const tabs = tabWindowManager?.isValid() ? tabWindowManager : tabStateManager;
    tabs.accountIdChanged(former.uuid, edit.uuid);
    void sessionManager.endFormerSession(former.uuid);
  }
  return stillStored(stored, 'The account is');
}

function ofCurrentAccount<Record extends { uuid?: string | null } | undefined>(
  record: Record,
): Record {
  return record?.uuid ? { ...record, uuid: currentAccountId(record.uuid) } : record;
}

/** Pages go on with the answer as the stored record, so "there is none" must fail. */
function stillStored<Stored>(record: Stored | null, what: string): Stored {
  if (!record) throw new Error(`${what} no longer stored`);
  return record;
}
