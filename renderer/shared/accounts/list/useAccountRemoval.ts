import { siteNameOf } from '@common/accounts/names';
import type { AccountRecord } from '@common/accounts/records';
import { useAlert } from '@shared/page/useAlert';
import { useLogger } from '@shared/page/useLogger';
import { nextTick, ref } from 'vue';
import { useAccountStore } from '../account-store';
import { countOpenFiles, removalQuestion } from './open-files';

/** Removes an account from the app, one at a time, once the person has read what goes with it. */
export function useAccountRemoval(
  logName: string,
  /** The row at this place has gone or was disabled; the keyboard goes on from there. */
  focusRow: (place: number) => void,
) {
  const store = useAccountStore();
  const { showConfirm, showError } = useAlert();
  const removingUuid = ref<string | null>(null);

  async function remove(asked: AccountRecord): Promise<void> {
    if (removingUuid.value) return;
    const openFiles = await countOpenFiles(asked.uuid);
    const isConfirmed = await showConfirm(
      removalQuestion(siteNameOf(asked) || 'this account', openFiles),
      { title: 'Remove account', confirmText: 'Remove', isDanger: true },
    );
    if (!isConfirmed) return;

    const place = store.accounts.findIndex(({ _id }) => _id === asked._id);
    // Somebody who signed in anew meanwhile has given it another id.
    const account = store.accounts[place] ?? asked;
    const isRemoved = await removeSilently(account);
    focusRow(place);
    if (!isRemoved) {
      await showError("Couldn't remove the account. Try again.");
      return;
    }
    window.desktop.accountDeleted({
      deletedAccountUuid: account.uuid,
      remainingAccountUuid: store.accounts[0]?.uuid ?? null,
    });
  }

  /** The main process decides what the app goes on with, so this window announces no change. */
  async function removeSilently(account: AccountRecord): Promise<boolean> {
    removingUuid.value = account.uuid;
    store.silentMode = true;
    try {
      return await store.deleteAccount(account);
    } catch (error) {
      void useLogger().error(logName, 'Error deleting account', { error: String(error) });
      return false;
    } finally {
      await nextTick();
      store.silentMode = false;
      removingUuid.value = null;
      await nextTick();
    }
  }

  return { removingUuid, remove };
}
