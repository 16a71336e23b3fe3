import { tabWindowBridge } from '@common/bridge/tab-window-bridge';
import type { AppSelection } from '@common/shell/records';
import { shallowRef } from 'vue';

/** What the first-run screen's choices do. */
export function useFirstRun() {
  const bridge = tabWindowBridge(window);
  const apps = shallowRef<AppSelection>({
    lumivane: true,
    timer: true,
    documentEditor: true,
    ...window.__APP_FLAGS__?.storedApps,
  });

  /** The choice holds from the next launch on; one that isn't taken goes back. */
  async function chooseApps(next: AppSelection): Promise<void> {
    const before = apps.value;
    apps.value = next;
    const answer = await bridge.setAppSelection({ ...next }).catch(() => null);
    if (answer?.success !== true && apps.value === next) apps.value = before;
  }

  return {
    apps,
    chooseApps,
    connect: () => bridge.openAddAccountWindow(window.__APP_CONFIG__?.devPortal.clientID),
  };
}
