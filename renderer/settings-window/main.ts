import { startWindowPage } from '@shared/page/start-window-page';
import '@shared/styles/base.css';
import { h } from 'vue';
import SettingsWindow from './SettingsWindow.vue';
import { readWindowFacts, type WindowFacts } from './window-facts';

let facts: WindowFacts = { flags: {}, shortcuts: {} };

void startWindowPage({
  root: () => h(SettingsWindow, { facts }),
  logName: 'Settings',
  title: 'Settings',
  close: window.desktop.closeSettingsWindow,
  showsAnyway: true,
  async load() {
    facts = await readWindowFacts();
  },
});
