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
// Only a sign-in here needs them: the files show whatever becomes of the accounts.
useAccountStore()
  .loadAccounts()
  .catch(() => {});
followSignIns('DocumentEditor', (error) =>
  console.error('[DocumentEditor] Failed to store the signed-in account:', error),
);
app.mount('#app');
