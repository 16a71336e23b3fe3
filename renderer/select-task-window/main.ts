import { startFramePage } from '@shared/page/start-frame-page';

void startFramePage('SelectTask', 'Select task', window.desktop.closeSelectTaskWindow);
