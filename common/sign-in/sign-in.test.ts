import { describe, expect, it } from 'vitest';
import {
  isAuthNavigation,
  isAuthSurfaceUrl,
  isLoginUrl,
  isOAuthShapedUrl,
  isSingleUseSignInUrl,
} from './addresses';
import { isGoogleAuthHost, isIdentityProviderHost, isLumivaneHost } from './hosts';
import { isIntegrationAuthPopup, isSameWindowConnectStart, isWithinConnect } from './integrations';
import { needsRememberMe, withRememberMe } from './remember-me';
import { hasWindowFeatures } from './window-features';

const SITE = 'https://acme.lumivane.example/';
const OAUTH = 'https://files.example/authorize?client_id=1&redirect_uri=';

it('believes only whole host names', () => {
  const service = ['lumivane.example', 'acme.lumivane.example', 'notlumivane.example', ''];
  expect(service.map(isLumivaneHost)).toEqual([true, true, false, false]);
  const google = [
    'accounts.google.com',
    'Accounts.Google.co.uk',
    'accounts.google.com.evil.example',
  ];
  expect(google.map(isGoogleAuthHost)).toEqual([true, true, false]);
  const providers = ['okta.com', 'acme.okta.com', 'notokta.com', 'okta.com.evil.example'];
  expect(providers.map(isIdentityProviderHost)).toEqual([true, true, false, false]);
});

it.each([
  ['launchpad/login', true],
  ['SSO/start', true],
  ['app/#/login', true],
  ['app/authors', false],
  ['app/tasks/7?next=/login', false],
])('%s is a sign-in page: %s', (path, is) => expect(isAuthSurfaceUrl(SITE + path)).toBe(is));

it.each([
  ['launchpad/tokenauth?code=1', true],
  ['samlauth/acs', true],
  ['launchpad/login?code=1', true],
  ['launchpad/login', false],
  ['app/home?code=1', false],
])('%s works only once: %s', (path, is) => expect(isSingleUseSignInUrl(SITE + path)).toBe(is));

it('reads no meaning into the paths of other people’s pages', () => {
  const tests = [isLoginUrl, isAuthSurfaceUrl, isSingleUseSignInUrl];
  const verdicts = (host: string, site?: string): boolean[] =>
    tests.map((test) => test(`https://${host}/launchpad/tokenauth?code=1`, site));
  expect(verdicts('projects.customer.example', SITE)).toEqual([false, false, false]);
  const own = 'https://projects.customer.example/';
  expect(verdicts('projects.customer.example', own)).toEqual([true, true, true]);
  expect(verdicts('lumivane.example.evil.example', SITE)).toEqual([false, false, false]);
  expect(verdicts('beta.lumivane.example', SITE)).toEqual([true, true, true]);
});

it.each([
  ['https://other.example/x?continue=%2Fhome', undefined, false],
  [`${SITE}x?continue=%2Fhome`, undefined, true],
  [`https://idp.example/?RelayState=${SITE}`, undefined, true],
  ['https://idp.example/?redirect_uri=https://site.example/back', 'https://site.example/', true],
  ['https://idp.example/?redirect_uri=https://site.example/back', 'https://more.example/', false],
  ['not an address', SITE, false],
])('%s from %s takes part in a sign-in: %s', (address, opener, does) => {
  expect(isAuthNavigation(address, opener)).toBe(does);
});

describe('connecting a site with an outside service', () => {
  const back = encodeURIComponent(`${SITE}done`);

  it.each<[string, string, Parameters<typeof isIntegrationAuthPopup>[2], boolean]>([
    ['the site’s own start', `${SITE}synthesis/box/oauth/new`, {}, true],
    ['a sign-in of the site', `${SITE}launchpad/login?client_id=1&redirect_uri=x`, {}, false],
    ['a sized step of the site', `${SITE}x/callback.html`, { sized: true }, true],
    ['a tab of the same address', `${SITE}x/callback.html`, {}, false],
    ['a sized window that leads back', OAUTH + back, { sized: true }, true],
    ['one that leads elsewhere', `${OAUTH}https://files.example`, { sized: true }, false],
    ['one opened by such a window', `${OAUTH}x`, { sized: true, nested: true }, true],
    ['a background tab', OAUTH + back, { sized: true, disposition: 'background-tab' }, false],
  ])('tells whether the app keeps %s', (_name, address, popup, keeps) => {
    expect(isIntegrationAuthPopup(address, SITE, popup)).toBe(keeps);
  });

  it('begins in the same window only on the way from the site', () => {
    const starts = (address: string, fromUrl = SITE, redirected = false): boolean =>
      isSameWindowConnectStart(address, SITE, { fromUrl, redirected });
    expect(starts(OAUTH + back)).toBe(true);
    expect(starts(OAUTH + back, 'https://files.example/')).toBe(false);
    expect(starts('https://acme.okta.com/')).toBe(false);
    expect(starts('https://acme.okta.com/', SITE, true)).toBe(true);
    expect(starts('https://sso.lumivane.example/')).toBe(true);
  });

  it.each([
    ['https://login.files.example/step', true],
    ['https://other.example/', false],
    [SITE, true],
  ])('goes on at %s: %s', (address, does) => {
    expect(isWithinConnect(address, 'https://www.files.example/', SITE)).toBe(does);
  });

  it('tells domains under a country ending apart', () => {
    const start = 'https://files.co.uk/';
    expect(isWithinConnect('https://a.files.co.uk/', start, SITE)).toBe(true);
    expect(isWithinConnect('https://other.co.uk/', start, SITE)).toBe(false);
  });

  it('knows an authorisation by its parameters', () => {
    expect(isOAuthShapedUrl(`${SITE}api/authorize.json?response_type=code`)).toBe(true);
    expect(isOAuthShapedUrl(`${SITE}oauth2/start?scope=files`)).toBe(true);
    expect(isOAuthShapedUrl(`${SITE}tasks?state=open`)).toBe(false);
  });
});

it.each([
  ['code=a%2Fb&x=1', 'code=a%2Fb&x=1&rememberMe=true'],
  ['rememberMe=false&code=1', 'code=1&rememberMe=true'],
  ['code=1&rememberMe=true&remember%4De=true', 'code=1&rememberMe=true'],
  ['code=1&%E0%A4%A=2', 'code=1&%E0%A4%A=2&rememberMe=true'],
  ['code=1&rememberMe=true', 'code=1&rememberMe=true'],
  ['x=1', 'x=1'],
])('a hand-over with %s goes out with %s', (query, sent) => {
  const address = `${SITE}launchpad/tokenauth?`;
  expect(withRememberMe(address + query)).toBe(address + sent);
  expect(needsRememberMe(address + sent)).toBe(false);
});

it.each([
  ['width=500, height=400', true],
  ['popup', true],
  ['popup=1', true],
  ['popup=0', false],
  ['noopener', false],
  ['noopener,LEFT=3', true],
  ['', false],
])('window features "%s" ask for a window: %s', (features, asks) => {
  expect(hasWindowFeatures(features)).toBe(asks);
});
