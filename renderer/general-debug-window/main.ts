import type { TimerRecord } from '@common/timers/records';
import { startWindowPage } from '@shared/page/start-window-page';
import '@shared/styles/base.css';
import { h } from 'vue';
import GeneralDebugWindow from './GeneralDebugWindow.vue';

let timers: TimerRecord[] = [];

void startWindowPage({
  root: () => h(GeneralDebugWindow, { timers }),
  logName: 'GeneralDebug',
  title: 'Debug Tools',
  close: window.desktop.closeGeneralDebugWindow,
  async load() {
    timers = await window.desktop.dbLoadTimers({});
  },
});
