import { startWindowPage } from '@shared/page/start-window-page';
import { loadDrafts } from '@shared/page/useKeptDraft';
import '@shared/styles/base.css';
import { h } from 'vue';
import QuickLogTimeWindow from './QuickLogTimeWindow.vue';

let drafts: string[] = [];

void startWindowPage({
  root: () => h(QuickLogTimeWindow, { drafts }),
  logName: 'QuickLogTime',
  title: 'Quick log time',
  close: window.desktop.closeQuickLogTimeWindow,
  async load() {
    drafts = await loadDrafts('quickLogTime');
  },
});
