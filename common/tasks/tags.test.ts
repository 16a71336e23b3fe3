import { expect, it } from 'vitest';
import { listedTags, readTags, tagsForProject, tagsQuery, toggleTag, type TaskTag } from './tags';

const tag = (id: number, more: Partial<TaskTag> = {}): TaskTag => ({
  id,
  name: `Tag ${id}`,
  color: null,
  projectId: 0,
  ...more,
});
const idsOf = (tags: TaskTag[]) => tags.map(({ id }) => id);

it('reads what can be used of the rows', () => {
  const rows = [
    { id: '7', name: 'Design', color: ' #AbC ', projectId: '12' },
    { id: 8, name: null, color: 'red', projectId: -1 },
    { id: 9, name: '', color: '#12' },
    { id: 0, name: 'None' },
    { id: 1.5 },
    null,
  ];
  expect(readTags({ tags: rows })).toEqual([
    { id: 7, name: 'Design', color: '#AbC', projectId: 12 },
    { id: 8, name: 'Tag 8', color: null, projectId: 0 },
    { id: 9, name: '', color: null, projectId: 0 },
  ]);
  expect(readTags({ tags: 'none' })).toEqual([]);
  expect(readTags(null)).toEqual([]);
});

it('keeps the tags of the site and the project', () => {
  const tags = [tag(1), tag(2, { projectId: 5 }), tag(3, { projectId: 6 })];
  expect(idsOf(tagsForProject(tags, '5'))).toEqual([1, 2]);
});

it('chooses up to 20', () => {
  const twenty = Array.from({ length: 20 }, (_, index) => tag(index + 1));
  expect(toggleTag(twenty, tag(21))).toEqual(twenty);
  const fewer = toggleTag(twenty, tag(3));
  expect(idsOf(fewer)).not.toContain(3);
  expect(toggleTag(fewer, tag(21)).at(-1)?.id).toBe(21);
});

it('lists the chosen tags first, as far as they match', () => {
  const chosen = [tag(3, { name: 'Later' }), tag(1, { name: 'Design' })];
  const offered = [tag(1, { name: 'Design' }), tag(2, { name: 'Desk' })];
  expect(idsOf(listedTags(chosen, offered, ''))).toEqual([3, 1, 2]);
  expect(idsOf(listedTags(chosen, offered, ' DES '))).toEqual([1, 2]);
});

it('asks for the tags of a project, or of the site alone', () => {
  expect(tagsQuery(7, ' des ')).toMatchObject({ projectIds: '0,7', searchTerm: 'des' });
  expect(tagsQuery('0', ' ')).toMatchObject({ projectIds: '0' });
  expect(tagsQuery(null, ' ')).not.toHaveProperty('searchTerm');
});
