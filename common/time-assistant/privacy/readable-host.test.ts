import { expect, it } from 'vitest';

import { readableHost } from './readable-host';

it.each([
  'example.com',
  'shop.bücher-über-ägypten.de',
  'почемужеонинеговорятпорусски.рф',
  '他们为什么不说中文.中国',
  'บริษัท.ไทย',
  'שלום.קום',
  `${'a'.repeat(40)}ü.de`,
])('reads the address of %s', (host) => {
  expect(readableHost(new URL(`https://${host}`).hostname)).toBe(host);
});

it.each(['xn--', 'xn--99999999999999.com', 'xn--a-b-!!'])('leaves %s as it is', (host) => {
  expect(readableHost(host)).toBe(host);
});
