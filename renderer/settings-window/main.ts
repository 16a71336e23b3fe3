import { followAccountList } from '@shared/accounts/list/follow-account-list';
import { startWindowPage } from '@shared/page/start-window-page';
import '@shared/styles/base.css';
import { h } from 'vue';
import SettingsWindow from './SettingsWindow.vue';
import { readWindowFacts, type WindowFacts } from './window-facts';

const logName = 'Settings';
let facts: WindowFacts = { flags: {}, shortcuts: {} };

void startWindowPage({
  root: () => h(SettingsWindow, { facts }),
  logName,
  title: 'Settings',
  close: window.desktop.closeSettingsWindow,
  showsAnyway: true,
  async load() {
    facts = await readWindowFacts();
  },
  beforeShow: () => followAccountList(logName),
});
