import { expect, it } from 'vitest';
import { bumpPatch, compare, compareDescending, isPrerelease, isValid, max } from './versions';

it('ranks what leads to a release below it', () => {
  const inOrder = [
    '1.2.2',
    '1.2.3-alpha',
    '1.2.3-alpha.1',
    '1.2.3-alpha.beta',
    '1.2.3-beta',
    '1.2.3-beta.2',
    '1.2.3-beta.11',
    '1.2.3-rc.1',
    'v1.2.3',
    '1.10.0',
  ];
  const shuffled = [...inOrder].sort().reverse();
  expect(shuffled.sort(compare)).toEqual(inOrder);
  expect(shuffled.sort(compareDescending)).toEqual(inOrder.toReversed());
  expect(compare('v1.2.3', '1.2.3')).toBe(0);
  expect(max(['1.2.3', '1.10.0', 'v1.10.0'])).toBe('1.10.0');
  expect(max([])).toBeUndefined();
});

it('reads versions', () => {
  expect(['3.1.9', 'v3.1.9-beta.2', '3.1', '3.1.9_1', ''].map(isValid)).toEqual([
    true,
    true,
    false,
    false,
    false,
  ]);
  expect([isPrerelease('1.2.3-beta'), bumpPatch('1.2.3-beta')]).toEqual([true, '1.2.4']);
});
