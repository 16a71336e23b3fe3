import { tabWindowBridge } from '@common/bridge/tab-window-bridge';
import { TAB_OVERLAY_MODE, type TabOverlayMode } from '@common/tabs/tab-layout';
import { onBeforeUnmount, onMounted, shallowRef } from 'vue';

/** What stands between the user and a tab's page. */
interface TabOverlayState {
  mode: TabOverlayMode | null;
  errorCode: number | null;
  errorDescription: string | null;
  /** Why the page's process ended. */
  reason: string | null;
  unresponsive: boolean;
}

const NOTHING: TabOverlayState = {
  mode: null,
  errorCode: null,
  errorDescription: null,
  reason: null,
  unresponsive: false,
};

/** Keeps what the main process tells of the pages of all tabs, the hidden ones too. */
export function useTabCovers() {
  const { channels } = tabWindowBridge(window);
  const covers = shallowRef<ReadonlyMap<string, TabOverlayState>>(new Map());

  /** Null takes the tab's entry away. */
  function set(tabId: string, state: TabOverlayState | null): void {
    const next = new Map(covers.value);
    if (state) next.set(tabId, state);
    else next.delete(tabId);
    covers.value = next;
  }

  function merge(tabId: string, change: Partial<TabOverlayState>): void {
    if (tabId) set(tabId, { ...NOTHING, ...covers.value.get(tabId), ...change });
  }

  /** A page that doesn't answer stays known as such when its cover goes. */
  function uncover(tabId: string): void {
    const state = covers.value.get(tabId);
    if (state) set(tabId, state.unresponsive ? { ...NOTHING, unresponsive: true } : null);
  }

  function recover(tabId: string): void {
    channels.send('tab-recover', { tabId });
    set(tabId, null);
  }

  function recoverFailedTabs(): void {
    for (const [tabId, { mode }] of covers.value) {
      if (mode === TAB_OVERLAY_MODE.ERROR) recover(tabId);
    }
  }

  let listeners: (() => void)[] = [];
  onMounted(() => {
    window.addEventListener('online', recoverFailedTabs);
    listeners = [
      channels.on('tab-load-failed', (_sender, { tabId, errorCode, errorDescription }) =>
        merge(tabId, { mode: TAB_OVERLAY_MODE.ERROR, errorCode, errorDescription }),
      ),
      channels.on('tab-crashed', (_sender, { tabId, reason }) =>
        merge(tabId, { mode: TAB_OVERLAY_MODE.CRASH, reason }),
      ),
      channels.on('tab-load-recovered', (_sender, { tabId }) => uncover(tabId)),
      channels.on('tab-unresponsive', (_sender, { tabId }) => merge(tabId, { unresponsive: true })),
      channels.on('tab-responsive', (_sender, { tabId }) => {
        const state = covers.value.get(tabId);
        if (state) set(tabId, state.mode ? { ...state, unresponsive: false } : null);
      }),
      channels.on('tab-reloading-start', (_sender, { tabId }) =>
        merge(tabId, { mode: TAB_OVERLAY_MODE.RELOADING }),
      ),
      channels.on('tab-reloading-end', (_sender, { tabId }) => {
        if (covers.value.get(tabId)?.mode === TAB_OVERLAY_MODE.RELOADING) uncover(tabId);
      }),
    ];
  });
  onBeforeUnmount(() => {
    window.removeEventListener('online', recoverFailedTabs);
    for (const end of listeners) end();
  });

  return { covers, recover };
}
