import { startFramePage } from '@shared/page/start-frame-page';

void startFramePage('QuickLogTime', 'Quick log time', window.desktop.closeQuickLogTimeWindow);
