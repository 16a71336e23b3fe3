import { describe, expect, it } from 'vitest';
import { closeActionFor } from '../main-windows';
import { farewell } from './process-end';

describe('closing a window', () => {
  it.each([
    // primary, tabbed window is primary, open documents → Linux, others
    [false, true, true, 'hide', 'hide'],
    [true, true, false, 'quit', 'quit'],
    [true, true, true, 'minimize', 'hide'],
    [true, false, false, 'quit', 'hide'],
    [true, false, true, 'minimize', 'hide'],
  ])(
    'primary %s, tabs %s, documents %s',
    (isPrimary, tabsArePrimary, hasOpenDocuments, ...expected) => {
      const window = { isPrimary, tabsArePrimary, hasOpenDocuments };
      expect([closeActionFor(window, 'linux'), closeActionFor(window, 'win32')]).toEqual(expected);
    },
  );
});

it('promises saved data only after a clean-up that worked', () => {
  expect(farewell(true)).toContain('Your data has been saved.');
  expect(farewell(false)).not.toContain('saved');
});
