import { createHash, randomBytes } from 'node:crypto';
import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest';
import { MAIN_EMAIL } from '../seed/people';
import type { SiteAnswer } from '../session-client';
import { ACME, BETA, startTestSite, type TestSite } from '../testing';

const CENTRAL = 'www.lumivane.example';
const COLLEAGUE = 'priya.raman@acme.example';

let test: TestSite;

beforeAll(async () => {
  test = await startTestSite();
});
afterAll(() => test.stop());
beforeEach(() => test.control.reset());

function cookieOf({ headers }: SiteAnswer): string {
  return headers['set-cookie']?.[0]?.split(';')[0] ?? '';
}

function submit(
  host: string,
  path: string,
  fields: Record<string, string>,
  cookie = '',
): Promise<SiteAnswer> {
  return test.visitor(host, cookie ? { Cookie: cookie } : {}).send('POST', path, {
    body: new URLSearchParams(fields).toString(),
    contentType: 'application/x-www-form-urlencoded',
  });
}

/** Follows one redirect with the cookies given, as the browser does. */
function follow({ headers }: SiteAnswer, cookie = ''): Promise<SiteAnswer> {
  const target = new URL(headers.location ?? '');
  const visitor = test.visitor(target.host, cookie ? { Cookie: cookie } : {});
  return visitor.send('GET', target.pathname + target.search);
}

async function whoIs(host: string, cookie: string): Promise<string | undefined> {
  const { body } = await test.visitor(host, { Cookie: cookie }).get('/me.json');
  return (body as { person?: Record<string, string> }).person?.['email-address'];
}

describe('signing in on the web', () => {
  it('leads from the central form to a session of the site, once', async () => {
    const central = await submit(CENTRAL, '/launchpad/login?continue=%2F', {
      email: COLLEAGUE,
      password: 'any',
    });
    expect(central.headers.location).toMatch(
      /^https:\/\/acme\.lumivane\.example\/launchpad\/tokenauth\?code=/,
    );
    expect(await whoIs(ACME, cookieOf(central))).toBeUndefined();

    const entered = await follow(central);
    expect(entered.headers.location).toBe(`https://${ACME}/`);
    expect(entered.headers['set-cookie']?.[0]).toMatch(
      /^lv-auth=.+; Expires=.+; Secure; HttpOnly$/,
    );
    expect(entered.headers['set-cookie']?.[0]).not.toContain('Domain');
    expect(await whoIs(ACME, cookieOf(entered))).toBe(COLLEAGUE);

    const again = await follow(central);
    expect(again.status).toBe(403);
    expect(cookieOf(again)).toBe('');
  });

  it('lets people of several sites choose', async () => {
    const login = await submit(CENTRAL, '/launchpad/login', { email: MAIN_EMAIL, password: 'any' });
    expect(login.headers.location).toBe('/launchpad/sites');
    const site = String(test.world.installationAt(BETA)?.id);
    const chosen = await submit(CENTRAL, '/launchpad/sites', { site }, cookieOf(login));
    expect(await whoIs(BETA, cookieOf(await follow(chosen)))).toBe(MAIN_EMAIL);
  });

  it('goes through a company’s identity provider and the relay host', async () => {
    const address = '/saml/login?RelayState=x';
    const asserted = await submit('id.partner.example', address, { email: COLLEAGUE });
    expect(asserted.headers.location).toMatch(
      /^https:\/\/saml\.lumivane\.example\/samlauth\/acs\?/,
    );
    const entered = await follow(await follow(asserted));
    expect(await whoIs(ACME, cookieOf(entered))).toBe(COLLEAGUE);
  });

  it('brings people back to their page, but to no other host', async () => {
    const fields = { email: COLLEAGUE, password: 'any' };
    const signedOut = await test.visitor(ACME).get('/app/tasks', { show: 'all' });
    const form = signedOut.headers.location ?? '';
    expect(form).toBe('/launchpad/login?continue=%2Fapp%2Ftasks%3Fshow%3Dall');
    expect((await submit(ACME, form, fields)).headers.location).toBe(
      `https://${ACME}/app/tasks?show=all`,
    );
    const elsewhere = '/launchpad/login?continue=https%3A%2F%2Fpartner.example%2F';
    expect((await submit(ACME, elsewhere, fields)).headers.location).toBe(`https://${ACME}/`);
  });

  it.each([
    ['an unknown address', { email: 'nobody@acme.example', password: 'any' }],
    ['no password', { email: COLLEAGUE, password: '' }],
  ])('refuses %s', async (_name, fields) => {
    const answer = await submit(CENTRAL, '/launchpad/login', fields);
    expect([answer.status, cookieOf(answer)]).toEqual([401, '']);
  });
});

describe('signing in from the desktop app', () => {
  const verifier = randomBytes(32).toString('base64url');
  const state = randomBytes(32).toString('base64url');
  const clientId = 'c0ffee'.repeat(7).slice(0, 40);
  const query = new URLSearchParams({
    client_id: clientId,
    redirect_uri: 'lumivane://auth',
    state,
    code_challenge: createHash('sha256').update(verifier).digest('base64url'),
    code_challenge_method: 'S256',
  });

  async function decide(answer: 'allow' | 'deny'): Promise<URL> {
    const login = await submit(CENTRAL, `/launchpad/login?${query}`, {
      email: MAIN_EMAIL,
      password: 'any',
    });
    expect(login.headers.location).toBe(`/launchpad/consent?${query}`);
    const site = String(test.world.installationAt(BETA)?.id);
    const consent = `/launchpad/consent?${query}`;
    const decided = await submit(CENTRAL, consent, { site, answer }, cookieOf(login));
    return new URL(decided.headers.location ?? '');
  }

  function trade(code: string | null, changes: object = {}): Promise<SiteAnswer> {
    return test.visitor(CENTRAL).post('/launchpad/v1/token.json', {
      grant_type: 'authorization_code',
      code,
      client_id: clientId,
      redirect_uri: 'lumivane://auth',
      code_verifier: verifier,
      ...changes,
    });
  }

  it('trades the code for a token, and the token for a session', async () => {
    const callback = await decide('allow');
    expect(callback.href).toMatch(/^lumivane:\/\/auth\?code=[\w-]+&state=/);
    expect(callback.searchParams.get('state')).toBe(state);

    const code = callback.searchParams.get('code');
    const { status, body } = await trade(code);
    expect(status).toBe(200);
    expect(body).toMatchObject({ installation: { url: `https://${BETA}/` } });
    expect((await trade(code)).body).toMatchObject({ error: 'invalid_grant' });

    const root = `https://${BETA}/`;
    const addresses = { continue: root, fail: `${root}launchpad/login` };
    const enter = (token: string): Promise<SiteAnswer> =>
      test.visitor(BETA).get('/launchpad/v1/authenticate', { token, ...addresses });
    const entered = await enter((body as { access_token: string }).access_token);
    expect(entered.headers.location).toBe(root);
    expect(await whoIs(BETA, cookieOf(entered))).toBe(MAIN_EMAIL);
    expect((await enter('guessed')).headers.location).toBe(
      `${root}launchpad/login?error=access_denied`,
    );
  });

  it('refuses a code without its secret, and the code is gone', async () => {
    const code = (await decide('allow')).searchParams.get('code');
    const stolen = await trade(code, { code_verifier: 'x'.repeat(43) });
    expect([stolen.status, stolen.body]).toMatchObject([400, { error: 'invalid_grant' }]);
    expect((await trade(code)).status).toBe(400);
  });

  it('tells the app when somebody says no', async () => {
    const { searchParams } = await decide('deny');
    expect(searchParams.get('error')).toBe('access_denied');
    expect(searchParams.get('state')).toBe(state);
  });
});
