import { accountRecord } from '@shared/testing/records';
import { beforeEach, expect, it, vi } from 'vitest';
import { droppedTask } from './dropped-task';

const accounts = [accountRecord('a'), accountRecord('b')];
const drop = (data: Record<string, string>) => {
  const found = droppedTask({ getData: (type) => data[type] ?? '' }, accounts);
  return found && `${found.account?.uuid ?? 'current'} ${found.taskId}`;
};

beforeEach(() => vi.spyOn(console, 'error').mockImplementation(() => {}));

it.each([
  ['a task', { 'lumivane/task': '{"id":12}' }, 'current 12'],
  ['a task with a path for an id', { 'lumivane/task': '{"id":"../me"}' }, null],
  [
    'unreadable data, then a link',
    { 'lumivane/task': '{', 'text/plain': ' https://b.lumivane.example/app/tasks/7 ' },
    'b 7',
  ],
  [
    'a name, then markup with its link',
    {
      'text/plain': 'Design review',
      'text/html': '<a href="https://a.lumivane.example/#/tasks/9">x</a>',
    },
    'a 9',
  ],
  ['a link of an unknown site', { 'text/uri-list': 'https://evil.example/tasks/9' }, null],
  ['a text', { 'text/plain': 'tasks/9' }, null],
])('reads %s', (_what, data, task) => {
  expect(drop(data as unknown as Record<string, string>)).toBe(task);
});
