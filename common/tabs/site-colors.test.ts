import { expect, it } from 'vitest';
import type { AccountMenuEntry } from '../accounts/records';
import {
  colorContrast,
  colorDistance,
  parseColor,
  ringColorsOnStrip,
  siteRingColor,
} from './site-colors';

const entry = (more: Partial<AccountMenuEntry>): AccountMenuEntry => ({
  uuid: 'acme',
  name: 'Acme',
  url: 'https://acme.lumivane.example/',
  userName: '',
  email: '',
  avatar: null,
  color: null,
  ...more,
});

it.each([
  [' #0aF ', [0, 170, 255]],
  ['#0A0b0c', [10, 11, 12]],
  ['rgba(10, 20, 30, 0.5)', [10, 20, 30]],
  ['RGB(10 20 30)', [10, 20, 30]],
  ['red', null],
  ['#12345', null],
])('reads the colour %j', (text, channels) => {
  expect(parseColor(text)).toEqual(channels);
});

it('compares colours, and finds nothing to compare in one it can not read', () => {
  expect(colorContrast('#fff', '#000')).toBeCloseTo(21);
  expect(colorContrast('#fff', 'white')).toBe(1);
  expect(colorDistance('#ffffff', [0, 0, 0])).toBeCloseTo(764.8, 1);
  expect(colorDistance('#fff', 'black')).toBe(0);
});

it('gives an account without a colour always the same one', () => {
  expect(siteRingColor(entry({ color: '#123456' }))).toBe('#123456');
  expect(siteRingColor(null)).toBe('#0ea5e9');
  // "a" is 97: the second of eight.
  expect(siteRingColor(entry({ url: '', name: 'a' }))).toBe('#f59e0b');
  expect(siteRingColor(entry({ url: 'a', name: 'b' }))).toBe('#f59e0b');
});

it.each([
  ['keeps a ring that stands out', '#FFF', '#0C0F1F', '#ffffff'],
  ['darkens one that does not', '#ffffff', '#ffffff', '#cccccc'],
  ['makes it paler where darker is not enough', '#101010', '#000000', '#343434'],
  ['leaves a colour that it can not read', 'teal', '#000000', 'teal'],
])('%s', (_what, color, strip, ring) => {
  expect(ringColorsOnStrip(entry({ color }), strip)).toBe(ring);
});
