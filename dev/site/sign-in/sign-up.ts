import type { SiteReply, SiteRequest, SiteRoute } from '../routes';
import { formFields, redirect } from '../pages/document';
import { html } from '../pages/html';
import { foundSite } from '../seed/new-site';
import { siteEntrance } from './central';
import { door } from './door';

function signUpPage(): SiteReply {
  return door({
    title: 'Start your free trial',
    heading: 'Start your free trial',
    lead: '30 days, no card needed.',
    content: html`<form method="post" action="/signup">
      <label class="field"
        >Work email address
        <input class="input" type="email" name="email" autocomplete="email" required autofocus
      /></label>
      <label class="field"
        >Company <input class="input" name="company" autocomplete="organization" required
      /></label>
      <button class="button primary wide">Create account</button>
      <p class="soft small">
        Already have an account? <a href="/launchpad/login?continue=%2F">Sign in</a>
      </p>
    </form>`,
  });
}

/** Here nobody gets mail, so the page itself holds the link that a mail would bring. */
function confirmPage({ world, body }: SiteRequest): SiteReply {
  const fields = formFields(body);
  const [email, company] = [fields.get('email')?.trim(), fields.get('company')?.trim()];
  if (!email || !company) return redirect('/signup');
  const owner = foundSite(world, { email, company });
  return door({
    title: 'Your site is ready',
    heading: `${company} is ready`,
    lead: `${email} signs in there with any password, in the desktop app as well.`,
    content: html`<a class="button primary wide" href="${siteEntrance(world, owner)}"
      >Open ${world.installationOf(owner).host}</a
    >`,
  });
}

function helpPage(): SiteReply {
  return door({
    title: 'Desktop app help',
    heading: 'Lumivane Desktop',
    lead: 'Timers, time logging and your sites in tabs.',
    content: html`<div class="prose">
      <h2>Add an account</h2>
      <p>Open the account menu, choose Add account and sign in.</p>
      <h2>Start a timer</h2>
      <p>Press the play button on any task, or drop the task on the Timer window.</p>
      <h2>Edit a file</h2>
      <p>Choose Edit File beside a document. Saving in your editor makes a new version.</p>
    </div>`,
  });
}

function open(method: string, path: string, answer: SiteRoute['answer']): SiteRoute {
  return { host: 'central', method, path, access: 'open', answer };
}

export const signUpRoutes: SiteRoute[] = [
  open('GET', '/signup', signUpPage),
  open('POST', '/signup', confirmPage),
  open('GET', '/help/desktop', helpPage),
  open('GET', '/', () => redirect('/launchpad/login?continue=%2F')),
];
