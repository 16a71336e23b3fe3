import type { LiveTimer } from '@common/timers/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { startWindowPage } from '@shared/page/start-window-page';
import { loadDrafts } from '@shared/page/useKeptDraft';
import { useLogger } from '@shared/page/useLogger';
import '@shared/styles/base.css';
import { h, shallowRef } from 'vue';
import LogTimeWindow from './LogTimeWindow.vue';

const { desktop } = window;
const logged = shallowRef<LiveTimer | null>(null);
/** The last one that the person asked for. */
const asked = shallowRef<LiveTimer | null>(null);
let drafts: string[] = [];

function logTimer(timer: LiveTimer): void {
  const accounts = useAccountStore();
  const owner = accounts.accounts.find(({ uuid }) => uuid === timer.uuid);
  accounts.setCurrentAccount(owner, true);
  logged.value = timer;
}

desktop.onLogTimeAsked((timer) => (asked.value = timer));

void startWindowPage({
  root: () =>
    logged.value &&
    h(LogTimeWindow, {
      key: logged.value._id,
      timer: logged.value,
      drafts,
      asked: asked.value,
      'onUpdate:asked': (timer) => (asked.value = timer),
      onNext: logTimer,
    }),
  logName: 'LogTime',
  title: 'Log time',
  close: desktop.closeLogTimeWindow,
  async load() {
    const [timer, left] = await Promise.all([
      desktop.getLogTimeWindowData(),
      loadDrafts('logTime'),
    ]);
    asked.value ??= timer;
    drafts = left;
  },
  beforeShow() {
    if (asked.value) return logTimer(asked.value);
    void useLogger().error('LogTimeWindow', 'No timer data provided');
    desktop.closeLogTimeWindow();
  },
});
