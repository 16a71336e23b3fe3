import { useAccountStore } from '@shared/accounts/account-store';
import { trackPendoSurfaceEvent } from '@shared/analytics/track-surface-event';
import { markWhileHidden } from '@shared/page/hidden-mark';
import { holdTypedInput } from '@shared/page/hold-typed-input';
import { pageBridge } from '@shared/page/page-bridge';
import { startWindowPage } from '@shared/page/start-window-page';
import '@shared/styles/base.css';
import { useTimeAssistantStore } from './store/time-assistant-store';
import './styles/index.css';
import { afterFirstPicture } from './window/first-picture';
import TimeAssistantWindow from './window/TimeAssistantWindow.vue';

async function trackOpening(): Promise<void> {
  const { accounts, currentAccount } = useAccountStore();
  const [flags, appVersion] = await Promise.all([
    window.desktop.getAppFlags(),
    window.desktop.getAppVersion(),
  ]);
  await trackPendoSurfaceEvent({
    eventName: 'desktop_time_assistant_opened',
    metadata: { surface: 'time_assistant' },
    account: currentAccount,
    appMode: flags.appMode,
    appVersion,
    accountsCount: accounts.length,
  });
}

markWhileHidden();
holdTypedInput();
void startWindowPage({
  root: TimeAssistantWindow,
  logName: 'TimeAssistant',
  title: 'Time Assistant',
  async load() {
    const store = useTimeAssistantStore();
    pageBridge().onTimeAssistantStatusChanged?.(store.updateStatus);
    await store.loadStatus().catch((error: unknown) => {
      console.error('Failed to load status:', error);
    });
  },
  beforeShow() {
    afterFirstPicture()
      .then(trackOpening)
      .catch(() => {});
  },
});
