import { BrowserWindow, WebContentsView } from 'electron';
import { vi } from 'vitest';
import type { WindowManagerContext } from './context';
import { TabWindowParts } from './parts';
import { createTabView, type TabView } from './state';

type Fakes = { [Part in keyof TabWindowParts]?: Partial<TabWindowParts[Part]> };

interface TestPartsOptions {
  /** Of the app, only what the tested part uses. */
  context?: { [Member in keyof WindowManagerContext]?: Partial<WindowManagerContext[Member]> };
  /** Operations in place of the real ones, by part. */
  fakes?: Fakes;
}

/** The parts of a tabbed window that is open, without a strip and without tabs. */
export function createTestParts({ context, fakes = {} }: TestPartsOptions = {}): TabWindowParts {
  const parts = new TabWindowParts({
    logger: { log: vi.fn() },
    platformString: 'linux',
    ...context,
  } as unknown as WindowManagerContext);
  for (const [part, operations] of Object.entries(fakes)) {
    Object.assign(parts[part as keyof TabWindowParts] as object, operations);
  }
  parts.state.window = new BrowserWindow({ width: 1200, height: 800 });
  return parts;
}

/** Adds a tab whose page shows this address. */
export function addTestTab(
  parts: TabWindowParts,
  tabId: string,
  { url = '', ...fields }: Partial<TabView> & { url?: string } = {},
): TabView {
  const identity = {
    type: null,
    accountUuid: null,
    accountRootUrl: null,
    firstUrl: url,
    ...fields,
  };
  const tab = { ...createTabView(new WebContentsView(), identity), ...fields };
  vi.spyOn(tab.page, 'getURL').mockReturnValue(url);
  parts.state.browserViews.set(tabId, tab);
  return tab;
}
