import type { ArgsOf } from '@common/bridge/by-channel';
import type { EventChannel, WireEvents } from '@common/bridge/wire';
import type { LogLevel } from '@common/logging/records';
import { sendToPage } from '@main/shared/registration';
import { app, type BrowserWindow } from 'electron';
import type { WindowManagerContext } from './context';
import { createTabWindowState, type TabView } from './state';

/** What every part of the tabbed window needs before all others. */
export class TabWindowCore {
  readonly state = createTabWindowState();

  constructor(readonly context: WindowManagerContext) {}

  /** The window while it exists. */
  get window(): BrowserWindow | null {
    const { window } = this.state;
    return window && !window.isDestroyed() ? window : null;
  }

  get activeView(): TabView | null {
    return this.getLiveView(this.state.activeTabId);
  }

  // Arrow functions: parts take them out of this record.

  /** Whatever is created now would outlive the window. */
  readonly isTearingDown = (): boolean => this.window === null || app.mustQuit === true;

  /** The tab while it has a page. */
  readonly getLiveView = (tabId: string | null): TabView | null => {
    const tab = tabId === null ? undefined : this.state.browserViews.get(tabId);
    return tab && !tab.evicted && !tab.page.isDestroyed() ? tab : null;
  };

  /** The tabs that have a page, in the order they were created. */
  readonly liveViews = (): [tabId: string, tab: TabView][] =>
    [...this.state.browserViews.keys()].flatMap((tabId) => {
      const tab = this.getLiveView(tabId);
      return tab ? [[tabId, tab] as [string, TabView]] : [];
    });

  /** Sends to the strip's page. */
  readonly sendToRenderer = <Channel extends EventChannel>(
    channel: Channel,
    ...payload: ArgsOf<WireEvents, Channel>
  ): void => sendToPage(this.window?.webContents, channel, ...payload);

  readonly log = (level: LogLevel, message: string, data?: unknown): void =>
    this.context.logger.log(level, 'TabWindow', message, data);
}
