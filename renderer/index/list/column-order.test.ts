import type { TimerListColumn } from '@common/settings/records';
import { DEFAULT_TIMER_COLUMNS } from '@common/settings/timer-columns';
import { expect, it } from 'vitest';
import { withColumnBefore, withVisibility } from './column-order';

const columns = DEFAULT_TIMER_COLUMNS.filter(({ name }) => name !== 'time');
const read = (list: readonly TimerListColumn[]) =>
  list.map(({ name, visible }) => (visible ? name : `(${name})`)).join(' ');

it.each([
  ['shows one', withVisibility(columns, 'task', true), 'name project company task (tasklist)'],
  ['hides one', withVisibility(columns, 'name', false), 'project company (name) (tasklist)'],
  ['moves one on', withColumnBefore(columns, 0, 2), 'project name company (tasklist)'],
  ['moves one back', withColumnBefore(columns, 2, 0), 'company name project (tasklist)'],
])('%s', (_what, changed, start) => {
  expect(read(changed)).toMatch(start);
  expect(changed).toHaveLength(columns.length);
});
