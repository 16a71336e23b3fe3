import { expect, it } from 'vitest';
import { badgeSourceOf, tabNameOrderOf } from './choices';

it('keeps the person’s choices, and takes the default for anything else', () => {
  expect(['notifications', 'none', 'inbox', 'else', null].map(badgeSourceOf)).toEqual([
    ...['notifications', 'none', 'inbox', 'inbox', 'inbox'],
  ]);
  expect(['page-first', 1].map(tabNameOrderOf)).toEqual(['page-first', 'project-first']);
});
