import { startWindowPage } from '@shared/page/start-window-page';
import '@shared/styles/base.css';
import SendFeedbackWindow from './SendFeedbackWindow.vue';

void startWindowPage({
  root: SendFeedbackWindow,
  logName: 'SendFeedback',
  title: 'Send feedback',
  close: window.desktop.closeSendFeedback,
  keepsAccount: true,
  showsAnyway: true,
});
