import type { LiveTimer } from '@common/timers/records';
import { expect, it } from 'vitest';
import { rowsOf, type DrawnRow } from './drawn-rows';

const timer = (_id: string, fields: Partial<LiveTimer> = {}) => ({ _id, ...fields }) as LiveTimer;
const keys = (rows: readonly DrawnRow[]) => rows.map(({ key, timer: { _id } }) => `${_id}${key}`);

it('keeps the elements of timers that stay, and gives those of the others to new ones', () => {
  const former = rowsOf(
    ['a', 'b', 'c'].map((id) => timer(id)),
    [],
  );
  expect(keys(former)).toEqual(['a0', 'b1', 'c2']);
  const scrolled = rowsOf(
    ['c', 'd', 'e', 'f'].map((id) => timer(id)),
    former,
  );
  expect(keys(scrolled)).toEqual(['c2', 'd0', 'e1', 'f3']);
});

it('draws again what changed, except for the time alone', () => {
  const records = [timer('a', { time: 1, name: 'Design' }), timer('b', { time: 1 })];
  const former = rowsOf(records, []);
  for (const record of records) record.time = 2;
  Object.assign(records[0] ?? {}, { name: 'Layout' });
  const [changed, same] = rowsOf(records, former);
  expect(changed).toEqual({ key: 0, timer: { _id: 'a', time: 2, name: 'Layout' } });
  expect(same).toBe(former[1]);
});
