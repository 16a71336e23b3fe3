import { useAccountStore } from '@shared/accounts/account-store';
import { followAccountList } from '@shared/accounts/list/follow-account-list';
import { loadRichEditor } from '@shared/markdown-editor/load-rich-editor';
import { startWindowPage } from '@shared/page/start-window-page';
import '@shared/styles/base.css';
import { h } from 'vue';
import { openNote, ownerOf, type OpenedNote } from './note/open-note';
import { showBeforeLongNote } from './note/show-before-long-note';
import NotepadWindow from './NotepadWindow.vue';

const logName = 'Notepad';
let opened: OpenedNote;

// The window appears with its first picture, and people type at once: the note has to be in it by then.
void startWindowPage({
  root: () => h(NotepadWindow, { opened }),
  logName,
  title: 'Notepad',
  close: window.desktop.closeNotepadWindow,
  load: loadRichEditor,
  async beforeShow() {
    followAccountList(logName);
    opened = await openNote(ownerOf(useAccountStore().currentAccount));
    await showBeforeLongNote(opened);
  },
});
