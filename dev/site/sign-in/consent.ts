import type { SiteReply, SiteRequest, SiteRoute } from '../routes';
import { formFields, redirect } from '../pages/document';
import { html } from '../pages/html';
import { door } from './door';

/** The desktop app's own address, the only one that codes are sent to. */
const DESKTOP_ADDRESS = 'lumivane://auth';

interface Ask {
  clientId: string;
  state: string;
  codeChallenge: string;
}

function readAsk(query: URLSearchParams): Ask | undefined {
  const clientId = query.get('client_id') ?? '';
  const state = query.get('state') ?? '';
  const codeChallenge = query.get('code_challenge') ?? '';
  const isComplete =
    /^[0-9a-f]{40}$/i.test(clientId) &&
    query.get('redirect_uri') === DESKTOP_ADDRESS &&
    /^[\w-]{43}$/.test(state) &&
    /^[\w-]{43}$/.test(codeChallenge) &&
    query.get('code_challenge_method') === 'S256';
  return isComplete ? { clientId, state, codeChallenge } : undefined;
}

function incompletePage(): SiteReply {
  return door({
    title: 'Sign-in link',
    heading: 'This sign-in link isn’t complete',
    lead: 'Go back to Lumivane Desktop and start the sign-in again.',
    status: 400,
    content: html`<a class="button wide" href="/launchpad/login?continue=%2F"
      >Sign in on the web</a
    >`,
  });
}

function consentPage({ world, url, person }: SiteRequest): SiteReply {
  if (!readAsk(url.searchParams)) return incompletePage();
  if (!person) return redirect(`/launchpad/login${url.search}`);
  const accounts = world.peopleWithEmail(person.email);
  return door({
    title: 'Allow access',
    heading: 'Let Lumivane Desktop use your account?',
    lead: 'It can see and change what you can: projects, tasks, time and files.',
    content: html`<form
      method="post"
      action="/launchpad/consent${url.search}"
      data-handover="Lumivane Desktop takes it from here. You can close this page."
    >
      <label class="field"
        >Site
        <select class="input" name="site">
          ${accounts.map((account) => {
            const site = world.installationOf(account);
            return html`<option value="${site.id}">${site.companyName} (${site.host})</option>`;
          })}
        </select>
      </label>
      <button class="button primary wide" name="answer" value="allow">Allow</button>
      <button class="button wide" name="answer" value="deny">Cancel</button>
      <p class="soft small">
        Signed in as ${person.email}.
        <a href="/launchpad/login${url.search}">Use another account</a>
      </p>
    </form>`,
  });
}

function decide({ world, url, person, body }: SiteRequest): SiteReply {
  const ask = readAsk(url.searchParams);
  if (!ask) return incompletePage();
  if (!person) return redirect(`/launchpad/login${url.search}`);
  const fields = formFields(body);
  const account = world
    .peopleWithEmail(person.email)
    .find(({ installationId }) => installationId === Number(fields.get('site')));
  const answer = new URLSearchParams();
  if (account && fields.get('answer') === 'allow') {
    const { clientId, codeChallenge } = ask;
    const proof = { clientId, codeChallenge, redirectUri: DESKTOP_ADDRESS };
    answer.set('code', world.signIns.issueCode('authorization', account, proof).code);
  } else {
    answer.set('error', 'access_denied');
    answer.set('error_description', 'The request was cancelled');
  }
  answer.set('state', ask.state);
  return redirect(`${DESKTOP_ADDRESS}?${answer}`);
}

export const consentRoutes: SiteRoute[] = [
  {
    host: 'central',
    method: 'GET',
    path: '/launchpad/consent',
    access: 'open',
    answer: consentPage,
  },
  { host: 'central', method: 'POST', path: '/launchpad/consent', access: 'open', answer: decide },
];
