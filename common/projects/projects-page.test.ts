import { expect, it } from 'vitest';
import { readProjectsPage } from './projects-page';

it('ends a list at an empty page, whatever that promises', () => {
  const meta = { page: { hasMore: true } };
  const pages = [[{ id: 1, name: 'Website' }], []];
  const more = pages.map((projects) => readProjectsPage({ projects, meta }, {}).hasMore);
  expect(more).toEqual([true, false]);
});
