import type { SiteReply, SiteRequest, SiteRoute } from '../routes';
import { SITE_HOSTS } from '../server/hosts';
import { door } from '../sign-in/door';
import { document, formFields, redirect } from './document';
import { html } from './html';

/** An integration asks whether it may use the account, and sends the browser back. */
function consentPage({ url }: SiteRequest): SiteReply {
  const target = URL.parse(url.searchParams.get('redirect_uri') ?? '');
  return document({
    isOutside: true,
    title: 'Connect - Partner Boards',
    body: html`<div class="plain-page">
      <h1>Connect Partner Boards to Lumivane?</h1>
      <p class="soft">
        Boards will show your tasks from ${target?.host ?? 'Lumivane'} and keep them up to date.
      </p>
      <form class="tools" method="post" action="${url.pathname + url.search}">
        <button class="button primary" name="answer" value="allow">Connect</button>
        <button class="button" name="answer" value="deny">Cancel</button>
        <a class="button plain" href="/help" target="_blank">Help</a>
      </form>
    </div>`,
  });
}

function decide({ url, body }: SiteRequest): SiteReply {
  const target = URL.parse(url.searchParams.get('redirect_uri') ?? '');
  if (target?.protocol !== 'https:') return { status: 400, body: 'The return address is missing' };
  const isAllowed = formFields(body).get('answer') === 'allow';
  if (isAllowed) target.searchParams.set('code', crypto.randomUUID());
  else target.searchParams.set('error', 'access_denied');
  const state = url.searchParams.get('state');
  if (state) target.searchParams.set('state', state);
  return redirect(target.href);
}

/** Where the links of meetings lead. */
function callPage({ url }: SiteRequest): SiteReply {
  const name = url.pathname.slice(1).replace(/^./, (letter) => letter.toUpperCase());
  return document({
    isOutside: true,
    title: `${name} - Partner Meet`,
    body: html`<div class="plain-page">
      <h1>${name}</h1>
      <p class="soft">You’re the first one here. The others will see that you are waiting.</p>
    </div>`,
  });
}

function plainPage({ url }: SiteRequest): SiteReply {
  return document({
    isOutside: true,
    title: `Partner Journal - ${url.host}`,
    body: html`<div class="plain-page">
      <h1>Five habits for calmer project weeks</h1>
      <p class="soft">Partner Journal, ${url.host}</p>
      <div class="prose">
        <p>
          Plan on Friday, not on Monday. You know best then what is left over, and the new week
          starts with work instead of a list.
        </p>
        <p>Keep one hour a day free of meetings, at the same time for the whole team.</p>
        <p><a href="/next">Read on</a></p>
      </div>
    </div>`,
  });
}

/** A site that was never made, or a typing error in its name. */
function noSitePage({ url }: SiteRequest): SiteReply {
  return door({
    title: 'No site here',
    heading: 'There is no site at this address',
    lead: `Nobody uses ${url.hostname}. Check the address, or sign in to find your sites.`,
    status: 404,
    content: html`<a class="button wide" href="https://${SITE_HOSTS.centralDomain}/launchpad/login"
      >Sign in</a
    >`,
  });
}

export const outsideRoutes: SiteRoute[] = [
  { host: 'outside', method: 'GET', path: '/oauth/authorize', access: 'open', answer: consentPage },
  { host: 'outside', method: 'POST', path: '/oauth/authorize', access: 'open', answer: decide },
  {
    host: 'outside',
    method: 'GET',
    path: '/*',
    access: 'open',
    answer: (request) =>
      request.url.host === 'meet.example' ? callPage(request) : plainPage(request),
  },
  { host: 'unknown', method: 'GET', path: '/*', access: 'open', answer: noSitePage },
];
