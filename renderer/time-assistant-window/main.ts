import { startWindowPage } from '@shared/page/start-window-page';
import '@shared/styles/base.css';
import TimeAssistantWindow from './TimeAssistantWindow.vue';

void startWindowPage({
  root: TimeAssistantWindow,
  logName: 'TimeAssistantWindow',
  title: 'Time Assistant',
});
