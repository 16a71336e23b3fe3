import type { StripChannels } from './channels';
import { activeTabOf, type StripState } from './state';

/** What the buttons beside the tabs do to the tab that is shown. */
export function createActiveTabActions(state: StripState, channels: StripChannels) {
  const sendForActive = (channel: 'tab-reload' | 'tab-go-back' | 'tab-go-forward') => () => {
    if (state.activeTabId) channels.send(channel, { tabId: state.activeTabId });
  };

  return {
    /** Whoever has used something of the strip by pointer types on in the page, not on what was pressed. */
    typeOnInPage(): void {
      const isByKeyboard = document.activeElement?.matches(':focus-visible');
      if (!isByKeyboard && state.activeTabId) {
        channels.send('tab-switch', { tabId: state.activeTabId });
      }
    },
    reloadActiveTab: sendForActive('tab-reload'),
    goBack: sendForActive('tab-go-back'),
    goForward: sendForActive('tab-go-forward'),
    startTimerForActiveTab: () => channels.send('start-timer-for-active-tab'),
    copyActiveTabUrl(): void {
      const url = activeTabOf(state)?.url;
      if (url) channels.send('tab-copy-url', { url });
    },
  };
}
