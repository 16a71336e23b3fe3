import { startFramePage } from '@shared/page/start-frame-page';

void startFramePage('UpdateWindow', 'Update available', window.desktop.closeUpdateWindow);
