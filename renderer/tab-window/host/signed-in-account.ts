import { legacyUuidOf } from '@common/accounts/identity';
import type { AccountSite, AccountSessionReady } from '@common/accounts/records';
import { tabWindowBridge } from '@common/bridge/tab-window-bridge';
import { useAccountStore } from '@shared/accounts/account-store';
import { isFirstRun, readAppFlags } from './app-flags';
import { showOverlayToast } from './overlay-toast';

const pageAccountAdder = {
  async addAccount(account: AccountSite, uuid: string): Promise<{ sessionEstablished: true }> {
    await useAccountStore().add({ account, uuid, legacyUuid: legacyUuidOf(account) });
    return { sessionEstablished: true };
  },
};

/** Stores the account that somebody has just signed in to. */
export async function takeSignedInAccount({
  account,
  accountUuid,
}: AccountSessionReady): Promise<void> {
  const isFirst = isFirstRun();
  try {
    await pageAccountAdder.addAccount(account, accountUuid);
  } catch (error) {
    console.error('[TabWindow] Failed to store the signed-in account:', error);
    showOverlayToast(
      "Signed in, but the account couldn't be saved. Try adding it again from Manage accounts.",
      { variant: 'error', duration: 0, key: 'account-store-failed' },
    );
    return;
  }
  // Whoever has worked with the app before chose in Settings when it starts anew.
  if (isFirst && (await isOtherSelectionStored())) {
    await tabWindowBridge(window).channels.request('app-relaunch');
  }
}

/** The first-run screen lets people choose the app's parts; the choice holds from the next start. */
async function isOtherSelectionStored(): Promise<boolean> {
  const { apps, storedApps } = await readAppFlags();
  if (!apps || !storedApps) return false;
  return Object.entries(storedApps).some(([part, isOn]) => Reflect.get(apps, part) !== isOn);
}
