import { expect, it } from 'vitest';
import { requireReleaseNotes } from './release-notes';

it('refuses installers of a version without a word on what is new', () => {
  expect(() => requireReleaseNotes('0.0.1')).toThrow('what is new in 0.0.1');
});
