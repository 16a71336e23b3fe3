import { expect, it } from 'vitest';
import { loggableUrl } from './loggable-url';

it.each([
  [
    'https://ann:pw@site.example:8443/app/tasks/7?code=abc#token',
    'https://site.example:8443/app/tasks/7',
  ],
  ['mailto:ann@site.example', 'mailto:[redacted]'],
  ['lumivane://signin?code=abc', 'lumivane:[redacted]'],
  ['/relative/path?code=abc#x', '/relative/path'],
  ['x'.repeat(300), 'x'.repeat(200)],
  [undefined, ''],
])('%s is logged as %s', (address, logged) => {
  expect(loggableUrl(address)).toBe(logged);
});
