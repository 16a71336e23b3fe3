import { expect, it } from 'vitest';
import { timerDeleteConfirmation } from './delete-confirmation';

const local = { name: 'Design', isSynced: false, lumivaneTimerId: null };
const synced = { name: 'Review', isSynced: true, lumivaneTimerId: 7 };

it.each([
  [[local], 'Delete "Design"?'],
  [[synced, null], 'Delete "Review"? This also deletes it on Lumivane.'],
  [[{ ...local, name: '' }], 'Delete this timer?'],
  [[local, local], 'Delete 2 timers?'],
  [[synced, synced], 'Delete 2 timers? This also deletes them on Lumivane.'],
  [[synced, local], 'Delete 2 timers? The synced one is also deleted on Lumivane.'],
  [[synced, synced, local], 'Delete 3 timers? The 2 synced ones are also deleted on Lumivane.'],
])('says what goes with the timers', (timers, message) => {
  expect(timerDeleteConfirmation(timers).message).toBe(message);
});
