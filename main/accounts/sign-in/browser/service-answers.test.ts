import { expect, it } from 'vitest';
import {
  buildAuthenticateUrl,
  classifyAuthenticateRedirect,
  installationOrigin,
} from './addresses';
import { codeChallengeFor } from './secrets';
import { classifyTokenFailure, validateTokenResponse } from './token-answer';

const SITE = 'https://acme.lumivane.example/';

it('makes the challenge that RFC 7636 gives as its example', () => {
  const verifier = 'dBjftJeZ4CVP-mB92K27uhbUJU1p1r_wW1gFWFOEjXk';
  expect(codeChallengeFor(verifier)).toBe('E9Melhoa2OwvFrEMTJguCHaoeK1t8URWbuGJSstw-cM');
});

it.each([
  ['https://Acme.Lumivane.example/app?x=1', SITE],
  ['https://time.customer.test', 'https://time.customer.test/'],
  ['http://acme.lumivane.example/', null],
  ['https://acme.lumivane.example:8443/', null],
  ['https://somebody@acme.lumivane.example/', null],
  ['https://www.lumivane.example/', null],
  ['https://127.0.0.1/', null],
  ['https://[::1]/', null],
  ['https://localhost/', null],
  ['https://acme.lumivane.example./', null],
  ['acme.lumivane.example', null],
  [undefined, null],
])('takes %s for the site %s', (address, url) => {
  expect(installationOrigin(address, { allowHttp: false })?.url ?? null).toBe(url);
});

it('takes a site at any port and without a certificate only in test runs', () => {
  const site = installationOrigin('http://acme.lumivane.example:8080/', { allowHttp: true });
  const url = 'http://acme.lumivane.example:8080/';
  expect(site).toEqual({ url, host: 'acme.lumivane.example' });
});

const answer = {
  access_token: 'a-token-of-the-service',
  installation: { id: 380101, url: SITE, apiEndPoint: '' },
  user: { id: ' 103 ' },
};

it('reads a token answer into texts and addresses', () => {
  expect(validateTokenResponse(answer, { allowHttp: false })).toEqual({
    ok: true,
    token: answer.access_token,
    installation: { id: '380101', url: SITE, host: 'acme.lumivane.example', apiEndPoint: SITE },
    user: { id: '103' },
  });
});

it.each([
  ['no record', null, 'bad-response'],
  ['a token with a blank', { ...answer, access_token: 'two words' }, 'bad-response'],
  ['no user', { ...answer, user: undefined }, 'bad-response'],
  ['the user 0', { ...answer, user: { id: 0 } }, 'bad-response'],
  [
    'the address of a computer',
    { ...answer, installation: { id: 1, url: 'https://10.0.0.1/' } },
    'bad-installation',
  ],
  [
    'another end point without a certificate',
    { ...answer, installation: { id: 1, url: SITE, apiEndPoint: 'http://acme.test/' } },
    'bad-installation',
  ],
])('refuses a token answer with %s', (_what, given, reason) => {
  expect(validateTokenResponse(given, { allowHttp: false })).toEqual({ ok: false, reason });
});

it.each([
  [401, { error: 'INVALID_CLIENT' }, 'client-rejected'],
  [400, { errors: ['The client secret is wrong'] }, 'client-rejected'],
  [400, { error: 'invalid_grant' }, 'code-rejected'],
  [400, { message: 'Authorization code is used' }, 'code-rejected'],
  [401, null, 'code-rejected'],
  [401, { status: 401 }, 'code-rejected'],
  [401, { message: 'Go away' }, 'exchange-failed'],
  [500, null, 'exchange-failed'],
])('takes %s %j for "%s"', (status, body, reason) => {
  expect(classifyTokenFailure(status, body)).toBe(reason);
});

it.each([
  [SITE, 'signed-in', null],
  [`${SITE}launchpad/login/?error=access_denied`, 'refused', 'access_denied'],
  [`${SITE}launchpad/login?error=expired`, 'failed', 'expired'],
  [`${SITE}launchpad/login?error=%3Cscript%3E`, 'failed', 'unknown'],
  [`${SITE}launchpad/login`, 'unrelated', null],
  [`${SITE}?error=access_denied`, 'unrelated', null],
  [buildAuthenticateUrl(SITE, 'token'), 'unrelated', null],
  ['https://beta.lumivane.example/', 'unrelated', null],
  ['about:blank', 'unrelated', null],
])('takes the way to %s for "%s"', (address, result, error) => {
  expect(classifyAuthenticateRedirect(address, SITE)).toEqual({ result, error });
});
