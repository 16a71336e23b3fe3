import type { SiteRoute } from '../../routes';
import { calendarPage } from './calendar';
import { changeRoutes } from './changes';
import { connectRoutes } from './connect';
import { developerPage, strangePage } from './developer';
import { developerFileRoutes } from './developer-files';
import { editFileRoute } from './edit-file';
import { filePage } from './file';
import { homePage } from './home';
import { idlePage } from './idle';
import { messagesPage, myTasksPage, searchPage } from './lists';
import { missingPage } from './missing';
import { notebookPage, notebooksPage } from './notebooks';
import { peoplePage, personPage } from './people';
import { overviewPage, projectFilesPage, projectTasksPage, projectTimePage } from './project';
import { projectsPage } from './projects';
import { settingsPage } from './settings';
import { taskPage, withTask } from './task';
import { editTaskPage } from './task-form';
import { timePage } from './time';
import { timeLogPage } from './time-logs';
import { page } from './visit';
import { workloadPage } from './workload';

export const appRoutes: SiteRoute[] = [
  page('/', homePage),
  page('/app/home', homePage),
  page('/app/idle', idlePage),
  page('/app/idle/*', idlePage),
  page('/app/inbox', messagesPage('inbox')),
  page('/app/notifications', messagesPage('notifications')),
  page('/app/tasks', myTasksPage),
  page('/app/projects', projectsPage),
  ...['/app/projects/:id', '/projects/:id'].flatMap((path) => [
    page(path, overviewPage),
    page(`${path}/tasks`, projectTasksPage),
    page(`${path}/time`, projectTimePage),
    page(`${path}/files`, projectFilesPage),
    page(`${path}/notebooks`, notebooksPage),
    page(`${path}/notebooks/:notebook`, notebookPage),
    page(`${path}/tasks/:task`, taskPage),
  ]),
  page('/app/tasks/:id', taskPage),
  page('/app/tasks/:id/edit', withTask(editTaskPage)),
  page('/tasks/:id', taskPage),
  page('/app/files/:id', filePage),
  page('/app/time', timePage),
  page('/app/time/:id', timeLogPage),
  page('/app/calendar', calendarPage),
  page('/app/planning/workload', workloadPage),
  page('/app/people', peoplePage),
  page('/app/people/:id', personPage),
  page('/app/search', searchPage),
  page('/app/settings', settingsPage),
  page('/app/developer', developerPage),
  page('/app/developer/strange', strangePage),
  ...developerFileRoutes,
  ...connectRoutes,
  editFileRoute,
  ...changeRoutes,
  page('/app/*', (visit) => missingPage(visit, 'page')),
];
