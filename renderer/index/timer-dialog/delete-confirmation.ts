import type { TimerRecord } from '@common/timers/records';

type DeletedTimer = Pick<TimerRecord, 'name' | 'isSynced' | 'lumivaneTimerId'>;

/** What is asked before timers are deleted. */
export function timerDeleteConfirmation(timers: readonly (DeletedTimer | null | undefined)[]): {
  title: string;
  message: string;
} {
  const deleted = timers.filter((timer) => !!timer);
  const synced = deleted.filter(({ isSynced, lumivaneTimerId }) => isSynced && lumivaneTimerId);
  const [first] = deleted;
  if (first && deleted.length === 1) {
    const question = first.name ? `Delete "${first.name}"?` : 'Delete this timer?';
    const onSite = synced.length ? ' This also deletes it on Lumivane.' : '';
    return { title: 'Delete timer', message: question + onSite };
  }
  const message = `Delete ${deleted.length} timers?${deletedOnSite(synced.length, deleted.length)}`;
  return { title: 'Delete timers', message };
}

function deletedOnSite(synced: number, all: number): string {
  if (synced === 0) return '';
  if (synced === all) return ' This also deletes them on Lumivane.';
  if (synced === 1) return ' The synced one is also deleted on Lumivane.';
  return ` The ${synced} synced ones are also deleted on Lumivane.`;
}
