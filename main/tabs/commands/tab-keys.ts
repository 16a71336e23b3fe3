import { isPaneKey, isReloadChord, tabKeyCommand } from '@common/tabs/key-commands';
import type { WebContents } from 'electron';
import type { TabWindowParts } from '../parts';
import { activeTabHangs, reloadActiveTab } from './active-page';

export interface TabKeys {
  /**
   * Hears the keys that switch, open, close and reopen tabs, before the page does: one that hangs, or
   * keeps its keys, would pass none of them on to the menu.
   */
  armKeys(page: WebContents): void;
  send(command: { command: string; index?: number }): void;
}

export function createTabKeys(parts: TabWindowParts): TabKeys {
  function dismissMenus(): void {
    parts.accountMenu.dismiss();
    parts.tabMenu.dismiss();
    parts.commandPalette.dismiss();
  }

  function send({ command, index }: { command: string; index?: number }): void {
    dismissMenus();
    parts.focus.leaveStrip();
    const key = index === undefined ? { command } : { command, index };
    parts.firstTab.whenShown(() => parts.sendToRenderer('tab-key-command', key));
    // The key may have closed the menu that it was pressed in, and change no tab.
    parts.focus.focusActiveTab();
  }

  function changePane(): void {
    dismissMenus();
    parts.focus.changePane();
  }

  return {
    armKeys(page) {
      const isMac = parts.context.platformString === 'darwin';
      page.on('before-input-event', (event, input) => {
        if (activeTabHangs(parts) && isReloadChord(input, isMac)) {
          event.preventDefault();
          reloadActiveTab(parts);
          return;
        }
        if (isPaneKey(input) && parts.activeView) {
          event.preventDefault();
          if (!input.isAutoRepeat) changePane();
          return;
        }
        const key = tabKeyCommand(input, isMac);
        // Without an account the window shows the first-run screen.
        if (!key || parts.state.accountUuid === null) return;
        event.preventDefault();
        // Held down, a key opens one tab and not one after the other.
        if (!key.repeat) send(key);
      });
    },
    send,
  };
}
