import { startFramePage } from '@shared/page/start-frame-page';

void startFramePage('GeneralDebug', 'Debug Tools', window.desktop.closeGeneralDebugWindow);
