import { startFramePage } from '@shared/page/start-frame-page';

void startFramePage('LogTime', 'Log time', window.desktop.closeLogTimeWindow);
