import type { TabMenuItem } from '@common/tabs/records';
import { capabilitiesFor } from '@main/shell/app-mode/app-mode';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { TabWindowParts } from '../parts';
import { say } from '../overlays/testing';
import { addTestTab, createTestParts } from '../testing';
import { routeMenuSelection } from './tab-menu';

/** The overlay's page isn't built here. */
vi.mock('@main/shared/windows/local-page', () => ({
  localPagePreferences: () => ({}),
  loadLocalPage: async () => {},
}));

const anchor = { x: 10, y: 50 };
const items: TabMenuItem[] = [
  { id: 'reload', label: 'Reload' },
  { id: 'paste-link', label: 'Paste link' },
];
const linkForAccount = vi.fn();
const openSettings = vi.fn();
const send = vi.fn();
let parts: TabWindowParts;

beforeEach(() => {
  vi.useFakeTimers();
  vi.clearAllMocks();
  linkForAccount.mockResolvedValue(null);
  parts = createTestParts({
    context: {
      optionsMenuActions: { openSettings },
      getOptionsMenuContext: () => ({
        capabilities: capabilitiesFor('desktop'),
        timerVisible: false,
        shortcuts: { notepad: 'CommandOrControl+Alt+N' },
        selectedTimer: null,
        updatesManaged: false,
        timeAssistantPause: { running: false, paused: false, pausedUntil: null, untilText: '' },
      }),
    },
    fakes: { pasteLinks: { readsOnRequestOnly: false, linkForAccount } },
  });
  Object.assign(parts.tabMenu.overlay, { send });
  addTestTab(parts, 'own', { accountUuid: 'a', url: 'https://acme.lumivane.example/' });
  addTestTab(parts, 'other', { accountUuid: 'b', url: 'https://acme.lumivane.example/' });
});
afterEach(() => {
  parts.overlays.destroyOverlays();
  parts.window?.destroy();
  vi.useRealTimers();
});

const openTabMenu = (tabId: string, isToggle = false) =>
  parts.tabMenu.openTabMenu({ tabId, anchor, items, isToggle });
const openOptionsMenu = (isToggle = false) => parts.tabMenu.openOptionsMenu({ anchor, isToggle });
const shown = () => send.mock.calls.map(([, { tabId, items: rows }]) => [tabId, rows.at(-1)]);

it('offers to paste only a link that the tab can open', async () => {
  linkForAccount.mockImplementation(async (uuid: string) => (uuid === 'a' ? {} : null));
  await openTabMenu('own');
  await openTabMenu('other');
  expect(shown()).toMatchObject([
    ['own', { id: 'paste-link', disabled: false }],
    ['other', { id: 'paste-link', disabled: true }],
  ]);
});

it('drops a menu that was overtaken while it looked at the clipboard', async () => {
  let answer = (_link: null): void => {};
  linkForAccount.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
  const overtaken = openTabMenu('own');
  openOptionsMenu();
  answer(null);
  await overtaken;
  expect(shown()).toMatchObject([[null, { id: 'quit' }]]);
});

it('stays closed when the click on its button is the one that closed it', async () => {
  const { overlay, closeTabMenu } = parts.tabMenu;
  const leave = () => overlay.page?.emit('blur');
  const click = async (tabId: string) => {
    await openTabMenu(tabId, true);
    return overlay.isOpen;
  };
  expect(await click('own')).toBe(true);
  say(overlay, 'tab-menu-ready');
  leave();
  vi.advanceTimersByTime(299);
  expect(await click('other')).toBe(true);
  leave();
  expect(await click('other')).toBe(false);
  expect(await click('other')).toBe(true);
  leave();
  vi.advanceTimersByTime(300);
  expect(await click('other')).toBe(true);
  // Closed by a key: the click is a new one.
  closeTabMenu();
  expect(await click('other')).toBe(true);
});

it.each([
  ['options', 'find', ['options: find']],
  ['tab', 'rename', ['tab: rename']],
  [undefined, 'rename', ['tab: rename']],
  ['options', '', []],
] as const)('a choice in the menu "%s": %s', (source, command, expected) => {
  const heard: string[] = [];
  routeMenuSelection(source, command, {
    options: (chosen) => heard.push(`options: ${chosen}`),
    tab: (chosen) => heard.push(`tab: ${chosen}`),
  });
  expect(heard).toEqual(expected);
});

it('closes with a choice, except while the user zooms', () => {
  parts.state.activeTabId = 'own';
  openOptionsMenu();
  parts.tabMenu.runMenuSelection('zoom-in');
  expect(send).toHaveBeenLastCalledWith('tab-menu-update', { zoomPercent: 110 });
  parts.tabMenu.runMenuSelection('format-disk');
  expect(parts.tabMenu.overlay.isOpen).toBe(true);

  parts.tabMenu.runMenuSelection('settings');
  expect(parts.tabMenu.overlay.isOpen).toBe(false);
  const parentWindow = parts.window;
  expect(openSettings).toHaveBeenCalledWith({ fromRenderer: true, parentWindow });
  // Its next click is no toggle.
  openOptionsMenu(true);
  expect(parts.tabMenu.overlay.isOpen).toBe(true);
});
