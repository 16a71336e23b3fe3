import { expect, it } from 'vitest';
import { readAccountSite } from './site-replies';

const place = { host: 'acme.lumivane.example', baseUrl: 'https://acme.lumivane.example' };
const me = { person: { id: '103', installationId: '7', 'first-name': 'Priya' } };

it.each([
  [{ awsRegion: 'EU-west-1', URL: 'time.acme.test' }, 'EU', 'https://time.acme.test/'],
  [{ awsRegion: 'us-east-1', URL: 'HTTP://acme.test/' }, 'US', 'HTTP://acme.test/'],
  [{}, 'US', 'https://acme.lumivane.example/'],
  [{ URL: 'our site' }, 'US', 'https://acme.lumivane.example/'],
])('reads %j as a site in the %s at %s', (account, region, url) => {
  const site = readAccountSite({ me, account: { account } }, place);
  expect(site).toMatchObject({
    installation: { id: '7', name: place.host, region, url, apiEndPoint: url, code: '' },
    user: { id: '103', firstName: 'Priya', lastName: '' },
    EU: region === 'EU',
  });
});

it('believes a host outside the service only what it says of itself', () => {
  const addressFrom = (host: string, URL: string): string =>
    readAccountSite({ me, account: { account: { URL } } }, { host, baseUrl: `https://${host}` })
      .installation.url;
  const own = 'https://time.acme.test/projects/';
  expect(addressFrom('time.acme.test', own)).toBe(own);
  expect(addressFrom('evil.test', 'https://acme.lumivane.example')).toBe('https://evil.test/');
});

it('needs to know who is signed in, and where', () => {
  const account = { account: { id: 7 } };
  const problem = 'Could not determine installation or user id from the session';
  expect(() => readAccountSite({ me: { person: {} }, account }, place)).toThrow(problem);
  expect(() => readAccountSite({ me: { person: { id: 1 } }, account: {} }, place)).toThrow(problem);
});
