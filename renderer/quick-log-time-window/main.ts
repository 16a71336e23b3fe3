import { startWindowPage } from '@shared/page/start-window-page';
import '@shared/styles/base.css';
import QuickLogTimeWindow from './QuickLogTimeWindow.vue';

void startWindowPage({
  root: QuickLogTimeWindow,
  logName: 'QuickLogTime',
  title: 'Quick log time',
  close: window.desktop.closeQuickLogTimeWindow,
});
