import { messageOf } from '@common/errors/message-of';
import { useAccountStore } from '@shared/accounts/account-store';
import { log } from './log';

/** Deletes the stored timers whose account is gone from this computer. Answers how many. */
export async function cleanupOrphanedTimers(): Promise<number> {
  log.info('Starting orphaned timer cleanup');
  try {
    const store = useAccountStore();
    if (store.accounts.length === 0) await store.loadAccounts();
    // Timers under a former id are on their way to the new one.
    const uuids = new Set(
      store.accounts.flatMap(({ uuid, uuidsToCarryFrom = [] }) => [uuid, ...uuidsToCarryFrom]),
    );
    log.info('Valid account UUIDs', { uuids: [...uuids] });
    const stored = await window.desktop.dbLoadTimers({});
    const orphans = stored.filter(({ uuid }) => !uuid || !uuids.has(uuid));
    log.info(`Found ${orphans.length} orphaned timers out of ${stored.length} total`);

    let deleted = 0;
    for (const { _id, name, uuid } of orphans) {
      log.info('Orphaned timer', { id: _id, name, uuid });
      try {
        await window.desktop.dbDeleteById(_id);
        deleted += 1;
      } catch (error) {
        log.error('Error deleting orphaned timer', { timerId: _id, error: messageOf(error) });
      }
    }
    log.info(`Cleanup complete: deleted ${deleted} orphaned timers`);
    return deleted;
  } catch (error) {
    log.error('Error during orphaned timer cleanup', { error: messageOf(error) });
    return 0;
  }
}
