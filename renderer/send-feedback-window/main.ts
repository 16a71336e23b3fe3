import { startWindowPage } from '@shared/page/start-window-page';
import { loadDrafts } from '@shared/page/useKeptDraft';
import '@shared/styles/base.css';
import { h } from 'vue';
import SendFeedbackWindow from './SendFeedbackWindow.vue';

let drafts: string[] = [];

void startWindowPage({
  root: () => h(SendFeedbackWindow, { drafts }),
  logName: 'SendFeedback',
  title: 'Send feedback',
  close: window.desktop.closeSendFeedback,
  keepsAccount: true,
  showsAnyway: true,
  async load() {
    drafts = await loadDrafts('sendFeedback');
  },
});
