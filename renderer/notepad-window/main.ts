import { startWindowPage } from '@shared/page/start-window-page';
import '@shared/styles/base.css';
import NotepadWindow from './NotepadWindow.vue';

void startWindowPage({
  root: NotepadWindow,
  logName: 'Notepad',
  title: 'Notepad',
  close: window.desktop.closeNotepadWindow,
});
