import { useAccountStore } from '@shared/accounts/account-store';
import { followSignIns } from '@shared/accounts/follow-sign-ins';
import { markPlatform } from '@shared/page/mark-platform';
import { setPageGlobals } from '@shared/page/page-globals';
import { prepareSettingsPage } from '@shared/page/prepare-settings-page';
import { useLogger } from '@shared/page/useLogger';
import '@shared/styles/base.css';
import DocumentEditorWindow from './DocumentEditorWindow.vue';

setPageGlobals(useLogger());
void markPlatform();
const app = await prepareSettingsPage(DocumentEditorWindow, { reportsTheme: true });
// The files show whatever becomes of the accounts.
const accounts = useAccountStore();
accounts.loadAccounts().catch(() => {});
followSignIns('DocumentEditor', (error) =>
  console.error('[DocumentEditor] Failed to store the signed-in account:', error),
);
// Where this is the app's first window, it is the one that is asked; its store takes the others along.
window.desktop.channels.on('switch-account', (_sender, { accountUuid }) => {
  switchAccount(accountUuid).catch((error: unknown) =>
    console.error('[DocumentEditor] Failed to switch the account:', error),
  );
});
app.mount('#app');

async function switchAccount(accountUuid: string): Promise<void> {
  // Other windows may have added and removed some.
  await accounts.refreshAccounts({ silent: true });
  accounts.setCurrentAccount(accounts.accounts.find(({ uuid }) => uuid === accountUuid));
}
