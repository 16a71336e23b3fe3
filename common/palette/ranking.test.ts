import { describe, expect, it } from 'vitest';
import type { PaletteItem } from '../tabs/records';
import { filterPaletteCommands } from './filter-commands';
import { fuzzyScore } from './fuzzy-score';
import { paletteLogFromTextRow, paletteLogFromTextToRun } from './log-from-text';

const item = (label: string, more: Partial<PaletteItem> = {}): PaletteItem => ({
  id: label,
  command: label,
  label,
  group: 'View',
  ...more,
});

const labels = (items: PaletteItem[]) => items.map(({ label }) => label);

it.each([
  ['', 'Settings', 0],
  ['zoom', '', -1],
  ['zoom', 'Zoom in', 1500],
  ['in', 'Zoom in', 1195],
  ['jose', 'José García', 1500],
  ['oom', 'Zoom in', 999],
  ['zi', 'Zoom in', 10 + 10 - 4],
  ['qt', 'Quick log time', 10 + 10 - 9],
  ['st', 'Settings', 10 - 1],
  ['q z', 'Zoom in', -1],
  // Far apart and inside words: still a match.
  ['xz', 'text puzzle', 1],
])('scores "%s" in "%s" as %i', (query, text, score) => {
  expect(fuzzyScore(query, text)).toBe(score);
});

describe('filterPaletteCommands', () => {
  it('keeps the order of equal matches, with what cannot run after them', () => {
    const items = [
      item('Zoom to 100%', { disabled: true }),
      item('Zoom in'),
      item('Print', { keywords: 'pdf paper' }),
      item('Zoom out'),
    ];
    expect(labels(filterPaletteCommands(items, ' ZOOM '))).toEqual([
      'Zoom in',
      'Zoom out',
      'Zoom to 100%',
    ]);
    expect(filterPaletteCommands(items, '  ')).toEqual(items);
  });

  it('puts labels before keywords, and ignores letters scattered over keywords', () => {
    const items = [
      item('Help', { keywords: 'support docs' }),
      item('Settings', { detail: 'start page' }),
      item('Start timer for this tab'),
    ];
    expect(labels(filterPaletteCommands(items, 'st'))).toEqual([
      'Start timer for this tab',
      'Settings',
    ]);
    expect(labels(filterPaletteCommands(items, 'docs'))).toEqual(['Help']);
    expect(filterPaletteCommands(items, 'zzzz')).toEqual([]);
  });
});

describe('time to log in the typed text', () => {
  const quickLog = item('Quick log time', { command: 'quick-log-time' });

  it('offers to log it', () => {
    expect(paletteLogFromTextRow([quickLog], ' 45 min ')).toEqual({
      id: 'quick-log-from-text',
      command: 'quick-log-time',
      label: 'Log time: “45 min”',
      group: 'Timer',
      icon: 'quick-log-time',
      detail: 'Opens Quick log time, filled in',
      text: '45 min',
    });
    expect(paletteLogFromTextToRun([quickLog], ' 2h review ')).toEqual({
      command: 'quick-log-time',
      text: '2h review',
    });
  });

  it.each([
    ['without a duration', [quickLog], 'at 9:30'],
    ['when logging is not on offer', [{ ...quickLog, disabled: true }], '1h'],
    ['for a text that is too long', [quickLog], `1h ${'x'.repeat(298)}`],
    ['when a row says the same', [quickLog, item('1H Review')], '1h'],
  ])('offers nothing %s', (_case, items, typed) => {
    expect(paletteLogFromTextRow(items, typed)).toBeNull();
  });

  it('runs no text that a page made up', () => {
    expect(paletteLogFromTextToRun([quickLog], { length: 2 })).toBeNull();
    expect(paletteLogFromTextToRun([quickLog], 'no time')).toBeNull();
  });
});
