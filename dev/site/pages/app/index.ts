import type { SiteRoute } from '../../routes';
import { redirect } from '../document';
import { calendarPage } from './calendar';
import { changeRoutes } from './changes';
import { developerPage, strangePage } from './developer';
import { developerFileRoutes } from './developer-files';
import { editFileRoute } from './edit-file';
import { homePage } from './home';
import { idlePage } from './idle';
import { messagesPage, myTasksPage, searchPage } from './lists';
import { missingPage } from './missing';
import { peoplePage, personPage } from './people';
import { overviewPage, projectFilesPage, projectTasksPage, projectTimePage } from './project';
import { projectsPage } from './projects';
import { settingsPage } from './settings';
import { taskPage } from './task';
import { timePage } from './time';
import { page } from './visit';
import { workloadPage } from './workload';

/** Where an integration's own set-up begins; it sends the window to the integration. */
function startConnect(url: URL): string {
  const query = new URLSearchParams({
    client_id: 'boards',
    response_type: 'code',
    redirect_uri: `${url.origin}/app/developer?connected=boards`,
  });
  return `https://connect.partner.example/oauth/authorize?${query}`;
}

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
    page(`${path}/tasks/:task`, taskPage),
  ]),
  page('/app/tasks/:id', taskPage),
  page('/tasks/:id', taskPage),
  page('/app/time', timePage),
  page('/app/calendar', calendarPage),
  page('/app/planning/workload', workloadPage),
  page('/app/people', peoplePage),
  page('/app/people/:id', personPage),
  page('/app/search', searchPage),
  page('/app/settings', settingsPage),
  page('/app/developer', developerPage),
  page('/app/developer/strange', strangePage),
  ...developerFileRoutes,
  page('/synthesis/boards/oauth', ({ url }) => redirect(startConnect(url))),
  editFileRoute,
  ...changeRoutes,
  page('/app/*', (visit) => missingPage(visit, 'page')),
];
