import type { SiteReply, SiteRequest, SiteRoute } from '../routes';
import { document, formFields, redirect } from '../pages/document';
import { html } from '../pages/html';
import { siteEntrance } from './central';
import { door } from './door';

/*
 * Signing in through a company's identity provider: an outside host asks who it is and sends the
 * browser back to one of the service's relay hosts, which opens the site.
 */

const IDENTITY_PROVIDER = 'id.partner.example';
const RELAY_ADDRESS = 'https://saml.lumivane.example/samlauth/acs';

function companyPage({ url }: SiteRequest): SiteReply {
  return door({
    title: 'Company sign-in',
    heading: 'Use your company sign-in',
    lead: 'We’ll send you to your company’s own sign-in page.',
    content: html`<form action="https://${IDENTITY_PROVIDER}/saml/login">
      <input type="hidden" name="RelayState" value="${RELAY_ADDRESS}" />
      <label class="field"
        >Work email address <input class="input" type="email" name="email" required autofocus
      /></label>
      <button class="button primary wide">Continue</button>
      <a class="button plain wide" href="/launchpad/login${url.search}">Back</a>
    </form>`,
  });
}

function providerPage(url: URL, status = 200): SiteReply {
  const email = url.searchParams.get('email');
  return document({
    isOutside: true,
    title: 'Partner ID',
    status,
    body: html`<div class="plain-page">
      <h1>Partner ID</h1>
      <p class="soft">Lumivane asks who you are.</p>
      <form class="form" method="post" action="/saml/login${url.search}">
        <label class="field"
          >Account <input class="input" type="email" name="email" value="${email}" required
        /></label>
        <button class="button primary">Continue to Lumivane</button>
      </form>
    </div>`,
  });
}

function assertIdentity({ world, url, body }: SiteRequest): SiteReply {
  const [person] = world.peopleWithEmail(formFields(body).get('email') ?? '');
  if (!person) return providerPage(url, 403);
  const { code } = world.signIns.issueCode('tokenauth', person);
  return redirect(`${RELAY_ADDRESS}?code=${code}`);
}

function acceptAssertion({ world, url }: SiteRequest): SiteReply {
  const found = world.signIns.redeemCode('tokenauth', url.searchParams.get('code') ?? '');
  const person = found && world.personOf(found);
  return redirect(person ? siteEntrance(world, person) : '/launchpad/login?continue=%2F');
}

export const companyRoutes: SiteRoute[] = [
  {
    host: 'central',
    method: 'GET',
    path: '/launchpad/company',
    access: 'open',
    answer: companyPage,
  },
  {
    host: 'central',
    method: 'GET',
    path: '/samlauth/acs',
    access: 'open',
    answer: acceptAssertion,
  },
  {
    host: 'outside',
    method: 'GET',
    path: '/saml/login',
    access: 'open',
    answer: ({ url }) => providerPage(url),
  },
  { host: 'outside', method: 'POST', path: '/saml/login', access: 'open', answer: assertIdentity },
];
