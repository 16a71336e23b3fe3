import type { TimerRecord } from '@common/timers/records';

type SyncedTimer = Pick<TimerRecord, 'pendingSync' | 'syncStatus' | 'lastSyncedAt' | 'pausedAt'>;

/** How a timer that is linked to the service stands with it. */
export function syncStateOf(
  { pendingSync, syncStatus, lastSyncedAt, pausedAt }: SyncedTimer,
  isConnected: boolean,
): { state: 'error' | 'live' | 'resting'; text: string } {
  if (syncStatus === 'error' && pausedAt) {
    const text =
      "Lumivane hasn't heard yet that this timer is paused. It's told as soon as it answers.";
    return { state: 'error', text };
  }
  if (syncStatus === 'error') return { state: 'error', text: problemOf(pendingSync) };
  if (!isConnected) {
    const text =
      "Synced with Lumivane. Not connected right now, so changes made on Lumivane won't show here until it reconnects.";
    return { state: 'resting', text };
  }
  const synced = lastSyncedAt ? new Date(lastSyncedAt).toLocaleString() : '';
  const when = synced && ` - Last synced: ${synced}`;
  return { state: 'live', text: `Synced with Lumivane${when}` };
}

function problemOf(pending: TimerRecord['pendingSync']): string {
  if (!pending.length) {
    return "Couldn't sync with Lumivane. Start, stop or edit this timer to try again.";
  }
  const isTime = pending.includes('time');
  const isDescription = pending.includes('description');
  const fields = isTime && isDescription ? 'time and description' : isTime ? 'time' : 'description';
  return `Your change to the ${fields} hasn't reached Lumivane yet. It is sent again the next time you start, stop or edit this timer.`;
}
