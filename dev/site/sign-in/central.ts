import type { SiteReply, SiteRequest, SiteRoute } from '../routes';
import { formFields, redirect } from '../pages/document';
import { html } from '../pages/html';
import { MAIN_EMAIL } from '../seed/people';
import { sessionCookie } from '../server/identity';
import type { Person } from '../world/records';
import type { World } from '../world/world';
import { door, signInForm } from './door';

/** Where the site takes over: it trades the code for its own session, once. */
export function siteEntrance(world: World, person: Person): string {
  const { code } = world.signIns.issueCode('tokenauth', person);
  return `https://${world.installationOf(person).host}/launchpad/tokenauth?code=${code}`;
}

/** What follows once the central host knows who somebody is. */
function nextStep(world: World, person: Person, query: URLSearchParams): string {
  if (query.has('redirect_uri')) return `/launchpad/consent?${query}`;
  const accounts = world.peopleWithEmail(person.email);
  return accounts.length > 1 ? '/launchpad/sites' : siteEntrance(world, person);
}

function loginPage(url: URL, form: { email?: string; problem?: string } = {}): SiteReply {
  const isForDesktop = url.searchParams.has('redirect_uri');
  return door({
    title: 'Sign in',
    heading: 'Sign in',
    lead: isForDesktop ? 'to continue to Lumivane Desktop' : undefined,
    status: form.problem ? 401 : 200,
    content: html`${signInForm({
        action: `/launchpad/login${url.search}`,
        example: MAIN_EMAIL,
        ...form,
      })}
      <div class="or">or</div>
      <a class="button wide" href="/launchpad/company${url.search}">Use your company sign-in</a>
      <p class="soft small">New to Lumivane? <a href="/signup">Create an account</a></p>`,
  });
}

function login({ world, url, body }: SiteRequest): SiteReply {
  const fields = formFields(body);
  const email = fields.get('email') ?? '';
  const [person] = world.peopleWithEmail(email);
  if (!person || !fields.get('password')) {
    return loginPage(url, { email, problem: 'That email address and password don’t match.' });
  }
  const session = world.signIns.createSession(person, url.hostname);
  return redirect(nextStep(world, person, url.searchParams), {
    'Set-Cookie': sessionCookie(session),
  });
}

function sitesPage({ world, person }: SiteRequest): SiteReply {
  if (!person) return redirect('/launchpad/login?continue=%2F');
  const sites = world.peopleWithEmail(person.email).map((one) => world.installationOf(one));
  return door({
    title: 'Choose a site',
    heading: 'Choose a site',
    lead: `${person.email} is on ${sites.length} sites.`,
    content: html`<form class="choices" method="post" action="/launchpad/sites">
      ${sites.map(
        (site) =>
          html`<button name="site" value="${site.id}">
            <span class="mark" style="background:${site.color}">${site.companyName.charAt(0)}</span>
            <span
              ><strong>${site.companyName}</strong><br /><span class="soft small"
                >${site.host}</span
              ></span
            >
          </button>`,
      )}
    </form>`,
  });
}

function enterSite({ world, person, body }: SiteRequest): SiteReply {
  const wanted = Number(formFields(body).get('site'));
  const account = world
    .peopleWithEmail(person?.email ?? '')
    .find(({ installationId }) => installationId === wanted);
  return redirect(account ? siteEntrance(world, account) : '/launchpad/sites');
}

export const centralRoutes: SiteRoute[] = [
  {
    host: 'central',
    method: 'GET',
    path: '/launchpad/login',
    access: 'open',
    answer: ({ url }) => loginPage(url),
  },
  { host: 'central', method: 'POST', path: '/launchpad/login', access: 'open', answer: login },
  { host: 'central', method: 'GET', path: '/launchpad/sites', access: 'open', answer: sitesPage },
  { host: 'central', method: 'POST', path: '/launchpad/sites', access: 'open', answer: enterSite },
];
