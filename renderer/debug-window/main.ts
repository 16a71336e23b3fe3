import { startFramePage } from '@shared/page/start-frame-page';

void startFramePage('Debug', 'WebSocket Debug', window.desktop.closeDebugWindow);
