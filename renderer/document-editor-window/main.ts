import { startWindowPage } from '@shared/page/start-window-page';
import '@shared/styles/base.css';
import DocumentEditorWindow from './DocumentEditorWindow.vue';

void startWindowPage({
  root: DocumentEditorWindow,
  logName: 'DocumentEditorWindow',
  title: 'Document Editor',
  close: window.desktop.closeWindow,
});
