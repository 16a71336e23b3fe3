import { expect, it } from 'vitest';
import { isUrlFromSameDomain } from './same-site';

const site = 'https://acme.lumivane.example/';

it.each([
  ['https://acme.lumivane.example/app/tasks/1', site, true],
  ['/app/tasks/1', site, true],
  ['#/tasks/1', site, true],
  ['https://files.acme.lumivane.example/', site, false],
  ['//other.example/', site, false],
  ['\\\\other.example/', site, false],
  ['https://[', site, false],
  // These hold no host, and are no pages of the site either.
  ['mailto:someone@acme.lumivane.example', site, false],
  ['javascript:alert(1)', site, false],
  ['data:text/html,hello', site, false],
  ['lumivane://acme.lumivane.example/file', site, false],
  // An account whose site is not known.
  ['/app', null, true],
  ['https://acme.lumivane.example/', null, false],
])('%s on %s: %s', (address, base, expected) => {
  expect(isUrlFromSameDomain(address, base)).toBe(expected);
});
