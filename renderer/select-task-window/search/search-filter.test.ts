import { expect, it, vi } from 'vitest';
import { listTasks, OWN_ORDER } from '../tasks/list-tasks';
import { normalizeTaskRow } from '../tasks/task-row';
import { extractKeywords } from './keywords';
import { filterFromText } from './search-filter';

const projects = ['Web', 'Web  Design', 'Office', 'U.S. ($&) Launch'].map((name, id) => ({
  id: id + 1,
  name,
}));

it.each([
  ['web design fixes', '2', ['fixes']],
  ['todo for the website', null, ['website']],
  ['Fix office chairs, OFFICE lights', '3', ['fix', 'chairs', 'office', 'lights']],
  ['plan u.s. ($&) launch party', '4', ['plan', 'party']],
])('reads project and keywords out of “%s”', (text, projectId, keywords) => {
  expect(filterFromText(text, projects)).toMatchObject({ source: 'search', projectId, keywords });
});

it('takes the first five telling words of any script', () => {
  const texts = ['The client’s Überblick', 'überblick, задача-7', 'a1 b2 c3 d4', 'x'.repeat(41)];
  expect(extractKeywords(texts)).toEqual(['client’s', 'überblick', 'задача-7', 'a1', 'b2']);
});

it('finds “Invoice” by “invoice” on a Turkish computer', () => {
  const { toLocaleLowerCase } = String.prototype;
  const lower = vi.spyOn(String.prototype, 'toLocaleLowerCase');
  lower.mockImplementation(function (this: string) {
    return toLocaleLowerCase.call(this, 'tr');
  });
  const task = normalizeTaskRow({ id: 1, content: 'Invoice – May' });
  const filter = filterFromText('invoice', []);
  expect(listTasks([task], { text: '', filter, sorting: OWN_ORDER })).toEqual([task]);
  lower.mockRestore();
});
