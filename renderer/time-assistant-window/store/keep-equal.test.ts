import { expect, it } from 'vitest';
import { isEqual, keepEqualRecords } from './keep-equal';

it.each([
  [{ a: [1, { b: null }] }, { a: [1, { b: null }] }, true],
  [{ a: 1 }, { a: 1, b: undefined }, false],
  [{ a: 1, b: undefined }, { a: 1, c: 2 }, false],
  [[1, 2], [1], false],
  [[], {}, false],
  [{}, [], false],
  [null, {}, false],
])('compares %j with %j', (one, other, same) => expect(isEqual(one, other)).toBe(same));

it('keeps the records that say the same, wherever they stand now', () => {
  const [first, second, third] = [1, 2, 3].map((id) => ({ id, words: ['same'] }));
  const before = [first, second, third].flatMap((record) => record ?? []);
  const changed = [{ id: 4, words: [] }, first, { id: 2, words: [] }];
  const after = structuredClone([third, ...changed].flatMap((record) => record ?? []));
  const kept = keepEqualRecords(before, after);
  expect(kept).toEqual(after);
  expect([kept[0] === third, kept[2] === first, kept[3] === second]).toEqual([true, true, false]);
  expect(keepEqualRecords(before, structuredClone(before))).toBe(before);
  expect(keepEqualRecords(before, before.slice(1))).not.toBe(before);
});
