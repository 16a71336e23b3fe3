import { followSignIns } from '@shared/accounts/follow-sign-ins';
import { startWindowPage } from '@shared/page/start-window-page';
import '@shared/styles/base.css';
import DocumentEditorWindow from './DocumentEditorWindow.vue';

const logName = 'DocumentEditorWindow';

void startWindowPage({
  root: DocumentEditorWindow,
  logName,
  title: 'Document Editor',
  close: window.desktop.closeWindow,
  beforeShow: () => followSignIns(logName),
});
