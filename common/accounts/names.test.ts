import { expect, it } from 'vitest';
import type { AccountRecord } from './records';
import { siteNameOf } from './names';

it.each([
  ['Acme', 'Acme'],
  [7, ''],
  [undefined, ''],
])('knows a site called %j as "%s"', (name, expected) => {
  const stored = { account: { installation: { name } } } as unknown as AccountRecord;
  expect(siteNameOf(stored)).toBe(expected);
});
