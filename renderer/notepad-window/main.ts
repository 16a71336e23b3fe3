import { startFramePage } from '@shared/page/start-frame-page';

void startFramePage('Notepad', 'Notepad', window.desktop.closeNotepadWindow);
