import { canSee } from '../../api/access';
import { api, type ApiRequest } from '../../api/routing';
import type { SiteReply, SiteRoute } from '../../routes';
import { localDay } from '../../world/local-time';

/** A request by somebody who is signed in on the site. */
export type Visit = ApiRequest;

type Answer = (visit: Visit) => SiteReply | Promise<SiteReply>;

/** A page that people see; without a session it leads to the sign-in form. */
export function page(path: string, answer: Answer): SiteRoute {
  return { ...api('GET', path, answer), access: 'page' };
}

/** A form of the pages that changes something. */
export function change(path: string, answer: Answer): SiteRoute {
  return { ...api('POST', path, answer), access: 'page' };
}

/** Clients see the projects that they were added to, and what belongs to these. */
export function isVisible({ installation, person }: Visit, projectId: number | undefined): boolean {
  const project = installation.projects.get(projectId);
  return project !== undefined && canSee(person, project);
}

export function todayOf({ world, person }: Visit): string {
  return localDay(world.now(), person.timeZone);
}

/** After a change people are back where they made it, and see what came of it. */
export function goBack({ headers, url }: Visit): SiteReply {
  const from = URL.parse(headers.referer ?? '');
  return goTo(from?.host === url.host ? from.pathname + from.search : '/');
}

/** To another page, when the one before shows something that is gone. */
export function goTo(path: string): SiteReply {
  return { status: 303, headers: { Location: path } };
}
