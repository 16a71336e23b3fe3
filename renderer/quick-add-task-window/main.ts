import { startFramePage } from '@shared/page/start-frame-page';

void startFramePage('QuickAddTask', 'Quick add task', window.desktop.closeQuickAddTaskWindow);
