import { request, type IncomingHttpHeaders } from 'node:http';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { startTestSite, type TestSite } from '../testing';
import { openLoopback, type Loopback } from './index';

let test: TestSite;
let loopback: Loopback;
let isAppRunning = true;
const links: string[] = [];

beforeAll(async () => {
  test = await startTestSite();
  loopback = await openLoopback(test.site, (link) => {
    links.push(link);
    return Promise.resolve(isAppRunning);
  });
});
afterAll(async () => {
  loopback.close();
  await test.stop();
});

/** Browsers lead every name that ends in ".localhost" to this computer; Node does not. */
function visit(
  address: string,
  { form, cookie = '' }: { form?: Record<string, string>; cookie?: string } = {},
): Promise<{ headers: IncomingHttpHeaders; text: string }> {
  const { host, pathname, search, port } = new URL(address);
  return new Promise((resolve, reject) => {
    const outgoing = request(
      {
        host: '127.0.0.1',
        port,
        path: pathname + search,
        method: form ? 'POST' : 'GET',
        headers: { host, cookie, 'content-type': 'application/x-www-form-urlencoded' },
      },
      (answer) => {
        let text = '';
        answer.on('data', (piece) => (text += String(piece)));
        answer.on('end', () => resolve({ headers: answer.headers, text }));
      },
    );
    outgoing.on('error', reject);
    outgoing.end(form && new URLSearchParams(form).toString());
  });
}

it('leads a person’s own browser through signing in, and back to the app', async () => {
  const ask = new URLSearchParams({
    client_id: '0'.repeat(40),
    redirect_uri: 'lumivane://auth',
    state: 's'.repeat(43),
    code_challenge: 'c'.repeat(43),
    code_challenge_method: 'S256',
  });
  const central = `http://www.lumivane.example.localhost:${loopback.port}/launchpad`;
  const form = { email: 'nora.lindqvist@acme.example', password: 'any' };
  const signedIn = await visit(`${central}/login?${ask}`, { form });
  const [cookie = ''] = signedIn.headers['set-cookie'] ?? [];
  expect(cookie).not.toMatch(/Secure/i);

  const site = String(test.world.installations[0]?.id);
  const answer = { form: { site, answer: 'allow' }, cookie: cookie.split(';')[0] };
  const allowed = await visit(`${central}/consent?${ask}`, answer);
  const { text } = await visit(allowed.headers.location ?? '');
  expect(text).toContain('Lumivane Desktop takes it from here');
  expect(links).toEqual([expect.stringMatching(/^lumivane:\/\/auth\?code=[\w-]+&state=s+$/)]);

  isAppRunning = false;
  expect((await visit(allowed.headers.location ?? '')).text).toContain('Start it, then try again');
});

it('opens the site of a new trial', async () => {
  const form = { email: 'sam.taylor@new.example', company: 'Taylor & Co' };
  const address = `http://lumivane.example.localhost:${loopback.port}/signup`;
  const { text } = await visit(address, { form });
  const entrance = /http:\/\/taylorco\.lumivane\.example\.localhost:\d+\/[^"]+/.exec(text)?.[0];
  const { headers } = await visit(entrance ?? '');
  const cookie = headers['set-cookie']?.[0]?.split(';')[0];
  const home = await visit(headers.location ?? '', { cookie });
  expect(home.text).toContain('Plan your first project');
});
