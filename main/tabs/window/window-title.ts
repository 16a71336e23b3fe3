import { appTitle } from '@main/shared/build-identity';
import type { TabWindowParts } from '../parts';

export interface WindowTitle {
  /** The active tab's title and the app's; during a change of account the app's alone. */
  updateWindowTitle(): void;
}

export function createWindowTitle(parts: TabWindowParts): WindowTitle {
  return {
    updateWindowTitle() {
      const tab = parts.activeView;
      const title = tab && (parts.connectMode.connectTabTitle(tab, tab.page.getURL()) ?? tab.title);
      parts.window?.setTitle(title?.trim() ? `${title} - ${appTitle()}` : appTitle());
    },
  };
}
