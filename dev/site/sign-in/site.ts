import type { SiteReply, SiteRequest, SiteRoute } from '../routes';
import { formFields, redirect } from '../pages/document';
import { html } from '../pages/html';
import { sessionCookie, SESSION_COOKIE } from '../server/identity';
import type { Person } from '../world/records';
import { door, signInForm } from './door';

const SHORT_SESSION_MS = 24 * 3_600_000;

/** An address of this site that a sign-in may end at; anything else becomes the root page. */
function continueAt(url: URL, wanted: string | null): string {
  const target = URL.parse(wanted ?? '/', url.origin);
  return target?.origin === url.origin ? target.href : `${url.origin}/`;
}

/** Each sign-in gets a session of its own; an older one never stands in for it. */
function signInOn(
  { world, url }: SiteRequest,
  person: Person,
  options: { rememberMe: boolean; continue: string | null },
): SiteReply {
  const session = world.signIns.createSession(person);
  if (!options.rememberMe) {
    session.expiresAt = new Date(world.now().getTime() + SHORT_SESSION_MS).toISOString();
  }
  return redirect(continueAt(url, options.continue), { 'Set-Cookie': sessionCookie(session) });
}

function tokenauth(request: SiteRequest): SiteReply {
  const { world, url, installation } = request;
  const found = world.signIns.redeemCode('tokenauth', url.searchParams.get('code') ?? '');
  const person = found && world.personOf(found);
  if (!person || person.installationId !== installation?.id) {
    return door({
      title: 'Sign in',
      heading: 'This sign-in has been used already',
      lead: 'Sign-in links work once. Please sign in again.',
      status: 403,
      content: html`<a class="button primary wide" href="/launchpad/login">Sign in</a>`,
    });
  }
  const rememberMe = url.searchParams.get('rememberMe') === 'true';
  return signInOn(request, person, { rememberMe, continue: url.searchParams.get('continue') });
}

/** The last step of the browser road: a token in the address becomes a session. */
function authenticate(request: SiteRequest): SiteReply {
  const { world, url, installation } = request;
  const person = world.signIns.personOfAccessToken(url.searchParams.get('token') ?? '');
  if (!person || person.installationId !== installation?.id) {
    const failed = new URL(continueAt(url, url.searchParams.get('fail')));
    failed.searchParams.set('error', 'access_denied');
    return redirect(failed.href);
  }
  return signInOn(request, person, {
    rememberMe: true,
    continue: url.searchParams.get('continue'),
  });
}

function loginPage(
  { url, installation }: SiteRequest,
  form: { email?: string; problem?: string } = {},
): SiteReply {
  const error = url.searchParams.get('error');
  const problem = form.problem ?? (error ? 'The sign-in didn’t go through. Please try again.' : '');
  return door({
    title: 'Sign in',
    heading: `Sign in to ${installation?.companyName}`,
    lead: url.hostname,
    status: form.problem ? 401 : 200,
    content: signInForm({
      action: `/launchpad/login${url.search}`,
      email: form.email,
      problem,
      example: installation?.people.all()[0]?.email,
      continueAt: continueAt(url, url.searchParams.get('continue')),
    }),
  });
}

function login(request: SiteRequest): SiteReply {
  const fields = formFields(request.body);
  const email = (fields.get('email') ?? '').trim().toLowerCase();
  const person = request.installation?.people.find((one) => one.email === email);
  if (!person || !fields.get('password')) {
    return loginPage(request, { email, problem: 'That email address and password don’t match.' });
  }
  return signInOn(request, person, {
    rememberMe: fields.get('rememberMe') === 'true',
    continue: request.url.searchParams.get('continue'),
  });
}

function logout({ world, session }: SiteRequest): SiteReply {
  if (session) world.signIns.endSession(session.token);
  return redirect('/launchpad/login', {
    'Set-Cookie': `${SESSION_COOKIE}=; Path=/; Max-Age=0; Secure; HttpOnly`,
  });
}

function open(method: string, path: string, answer: SiteRoute['answer']): SiteRoute {
  return { host: 'installation', method, path, access: 'open', answer };
}

export const siteSignInRoutes: SiteRoute[] = [
  open('GET', '/launchpad/tokenauth', tokenauth),
  open('GET', '/launchpad/v1/authenticate', authenticate),
  open('GET', '/launchpad/login', (request) => loginPage(request)),
  open('POST', '/launchpad/login', login),
  open('GET', '/launchpad/logout', logout),
  open('GET', '/launchpad/session.json', ({ person }) => ({ status: person ? 204 : 401 })),
];
