import type { Figure } from './figures';
import { measureReadyForTyping } from './ready-for-typing';

const window = { page: 'quick-add-task-window', size: { width: 860, height: 750 } };

export default async function measureQuickAddTask(): Promise<Figure[]> {
  const personal = await measureReadyForTyping({ ...window, title: 'Quick add task' });
  const project = await measureReadyForTyping({
    ...window,
    title: 'Quick add task for a project',
    settings: { quickAddTaskType: 'project' },
  });
  return [...personal, ...project];
}
