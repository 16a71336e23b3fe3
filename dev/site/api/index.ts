import type { SiteRoute } from '../routes';
import { accountRoutes } from './account';
import { calendarEventRoutes } from './calendar-events';
import { calendarRoutes } from './calendars';
import { dayOffRoutes } from './days-off';
import { fileRoutes } from './files';
import { newTaskRoutes } from './new-tasks';
import { notebookRoutes } from './notebooks';
import { pickerRoutes } from './pickers';
import { projectRoutes } from './projects';
import { taskRoutes } from './tasks';
import { classicTaskRoutes } from './tasks-classic';
import { timeEntryRoutes } from './time-entries';
import { timeLogRoutes } from './time-logs';
import { timerRoutes } from './timers';

export const apiRoutes: SiteRoute[] = [
  ...accountRoutes,
  ...projectRoutes,
  ...classicTaskRoutes,
  ...newTaskRoutes,
  ...taskRoutes,
  ...pickerRoutes,
  ...timerRoutes,
  ...timeEntryRoutes,
  ...timeLogRoutes,
  ...dayOffRoutes,
  ...calendarRoutes,
  ...calendarEventRoutes,
  ...fileRoutes,
  ...notebookRoutes,
];
