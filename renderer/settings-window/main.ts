import { startFramePage } from '@shared/page/start-frame-page';

void startFramePage('Settings', 'Settings', window.desktop.closeSettingsWindow);
