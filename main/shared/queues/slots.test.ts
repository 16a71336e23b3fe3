import { expect, it } from 'vitest';
import { Slots } from './slots';

it('lets tasks in one at a time, past those that gave up', async () => {
  const slots = new Slots(1);
  const [first, second] = [new AbortController(), new AbortController()];
  const order: string[] = [];
  const leave = await slots.enter(first.signal);
  const gaveUp = slots.enter(second.signal);
  const third = slots.enter(first.signal).then((leaveThird) => {
    order.push('third');
    leaveThird?.();
  });
  second.abort();
  expect(await gaveUp).toBeNull();
  order.push('first leaves');
  leave?.();
  await third;
  expect(order).toEqual(['first leaves', 'third']);
});
