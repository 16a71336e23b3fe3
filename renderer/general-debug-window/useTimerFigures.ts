import { messageOf } from '@common/errors/message-of';
import type { TimerRecord } from '@common/timers/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { useLogger } from '@shared/page/useLogger';
import { cleanupOrphanedTimers } from '@shared/timers/orphaned-timers';
import { computed, ref, shallowRef } from 'vue';

export interface CleanupResult {
  type: 'success' | 'info' | 'error';
  title: string;
  message: string;
}

/**
 * The stored timers of all accounts. Read beside the timer store, which takes the timers that it loads
 * for its own and pauses them when it loads others.
 */
export function useTimerFigures(stored: readonly Pick<TimerRecord, 'uuid'>[]) {
  const accountStore = useAccountStore();
  const logger = useLogger();
  const timers = shallowRef(stored);
  const isRunning = ref(false);
  const result = shallowRef<CleanupResult | null>(null);

  const total = computed(() => timers.value.length);
  const accounts = computed(() =>
    accountStore.accounts
      .map(({ uuid, account }) => ({
        uuid,
        name: account.installation?.name || 'Unknown Account',
        count: timers.value.filter((timer) => timer.uuid === uuid).length,
      }))
      .sort((one, other) => other.count - one.count),
  );
  const orphaned = computed(() => {
    const known = new Set(
      accountStore.accounts.flatMap(({ uuid, uuidsToCarryFrom = [] }) => [
        uuid,
        ...uuidsToCarryFrom,
      ]),
    );
    return timers.value.filter(({ uuid }) => !uuid || !known.has(uuid)).length;
  });

  async function cleanUp(): Promise<void> {
    if (isRunning.value) return;
    isRunning.value = true;
    result.value = null;
    try {
      const deletedCount = await cleanupOrphanedTimers();
      timers.value = await window.desktop.dbLoadTimers({});
      if (deletedCount > 0) {
        result.value = {
          type: 'success',
          title: 'Cleanup Successful',
          message: `Successfully deleted ${deletedCount} orphaned timer(s).`,
        };
        void logger.info('GeneralDebug', 'Cleaned up orphaned timers', { deletedCount });
      } else {
        result.value = {
          type: 'info',
          title: 'No Orphaned Timers',
          message: 'Database is clean! No orphaned timers found.',
        };
        void logger.info('GeneralDebug', 'No orphaned timers found');
      }
    } catch (error) {
      const text = messageOf(error);
      result.value = { type: 'error', title: 'Cleanup Failed', message: `Error: ${text}` };
      void logger.error('GeneralDebug', 'Error cleaning up orphaned timers', { error: text });
    } finally {
      isRunning.value = false;
    }
  }

  void logger.info('GeneralDebug', 'General Debug window opened', {
    totalTimers: total.value,
    accountCount: accounts.value.length,
    orphanedTimers: orphaned.value,
  });

  return { total, accounts, orphaned, isRunning, result, cleanUp };
}
