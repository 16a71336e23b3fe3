import { expect, it } from 'vitest';
import { CLOSED_TAB_LIMIT, pushClosedTab, takeReopenableTab } from './closed-tabs';
import type { ClosedTabEntry } from './records';

const closed = (title: string, more: Partial<ClosedTabEntry> = {}): ClosedTabEntry => ({
  url: 'https://studio.example/app/tasks/1',
  title,
  accountUuid: 'a',
  pinned: false,
  type: null,
  projectColor: null,
  customTitle: null,
  isHomeTab: false,
  ...more,
});
const titles = (stack: ClosedTabEntry[]) => stack.map(({ title }) => title);

it('remembers the newest tabs that can come back', () => {
  let stack: ClosedTabEntry[] = [];
  for (let number = 1; number <= CLOSED_TAB_LIMIT + 1; number++) {
    stack = pushClosedTab(stack, closed(`${number}`));
  }
  stack = pushClosedTab(stack, closed('assistant', { type: 'time-assistant' }));
  stack = pushClosedTab(stack, closed('blank', { url: 'about:blank' }));
  expect(titles(stack)).toEqual(['2', '3', '4', '5', '6', '7', '8', '9', '10', '11']);
});

it('reopens what this strip may show, and forgets tabs of deleted accounts', () => {
  const strip = { stripAccountUuid: 'a', accountExists: (uuid: string) => uuid !== 'gone' };
  const stack = [
    closed('own'),
    closed('kept', { accountUuid: 'b', pinned: true }),
    closed('other', { accountUuid: 'b' }),
    closed('deleted', { accountUuid: 'gone', pinned: true }),
  ];
  const first = takeReopenableTab(stack, strip);
  const second = takeReopenableTab(first.stack, strip);
  const third = takeReopenableTab(second.stack, strip);
  expect([first, second, third].map(({ entry }) => entry?.title)).toEqual([
    'kept',
    'own',
    undefined,
  ]);
  expect(titles(third.stack)).toEqual(['other']);
});
