import { startFramePage } from '@shared/page/start-frame-page';

void startFramePage('AddTimer', 'Add timer', window.desktop.closeAddTimerWindow);
