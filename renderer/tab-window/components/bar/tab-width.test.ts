import { describe, expect, it } from 'vitest';
import { layOutTabs, roomAfterClosing } from './tab-width';

const row = (count: number, areaWidth = 900, hasMixedAccounts = false) =>
  layOutTabs({ count, areaWidth, hasMixedAccounts });

it.each([
  ['none beside Home', row(0), { tabWidth: 150, isOverflowing: false }],
  ['a few', row(2), { tabWidth: 240, showCloseButton: true, showColorDot: true }],
  ['six', row(6), { tabWidth: 141, showCloseButton: true, showTabMenuButton: true }],
  [
    'twenty',
    row(20),
    { tabWidth: 41, showCloseButton: false, showColorDot: false, isCompact: true },
  ],
  ['twenty, which just fit', row(20), { showTabMenuButton: false, isOverflowing: false }],
  ['twenty of several accounts', row(20, 900, true), { tabWidth: 104, isOverflowing: true }],
  ['more than there is room for', row(30, 20), { tabWidth: 40, isOverflowing: true }],
  ['some before the window is measured', row(3, 0), { tabWidth: 40, isOverflowing: false }],
])('lays out tabs: %s', (_name, layout, expected) => {
  expect(layout).toMatchObject(expected);
});

describe('after one was closed with the pointer', () => {
  const { tabWidth } = row(10);
  const widthAfter = (isLast: boolean) => row(9, roomAfterClosing(tabWidth, 10, isLast)).tabWidth;

  it('keeps the widths, so that the next tab takes its place', () => {
    expect(widthAfter(false)).toBe(tabWidth);
  });

  it('lets the others grow to where the last one ended', () => {
    expect(Math.abs(9 * (widthAfter(true) + 2) - 10 * (tabWidth + 2))).toBeLessThan(9);
  });
});
