import type { AccountRecord } from '@common/accounts/records';
import type { PaletteTabs } from '@common/bridge/tab-strip';
import { capabilitiesFor } from '@main/shell/app-mode/app-mode';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { TabWindowParts } from '../parts';
import { createTestParts } from '../testing';

/** The overlay's page isn't built here. */
vi.mock('@main/shared/windows/local-page', () => ({
  localPagePreferences: () => ({}),
  loadLocalPage: async () => {},
}));

const strip: PaletteTabs = { activeTabId: null, canReopenClosedTab: false, tabs: [] };
const agency = { uuid: 'b', account: { installation: { name: 'Agency' } } } as AccountRecord;
const getAccounts = vi.fn();
const actions = {
  openNotepad: vi.fn(),
  openQuickLogTimeWithText: vi.fn(),
  pauseTimeAssistant: vi.fn(),
};
const toStrip = vi.fn();
let parts: TabWindowParts;

beforeEach(() => {
  vi.clearAllMocks();
  getAccounts.mockResolvedValue([agency]);
  parts = createTestParts({
    context: {
      dataManager: { getAccounts, getAccount: async () => agency },
      optionsMenuActions: actions,
      getOptionsMenuContext: () => ({
        capabilities: capabilitiesFor('desktop'),
        timerVisible: false,
        shortcuts: {},
        selectedTimer: null,
        updatesManaged: true,
        timeAssistantPause: { running: true, paused: false, pausedUntil: null, untilText: '' },
      }),
    },
  });
  Object.assign(parts, { sendToRenderer: toStrip });
  parts.accountChoice.stripIsReady();
});
afterEach(() => {
  parts.overlays.destroyOverlays();
  parts.window?.destroy();
});

async function openPalette(): Promise<void> {
  parts.commandPalette.request();
  expect(toStrip).toHaveBeenLastCalledWith('command-palette-collect');
  await parts.commandPalette.open(strip);
}
const isOpen = () => parts.commandPalette.overlay.isOpen;

it('drops an opening that was given up while it looked things up', async () => {
  let answer = (_accounts: AccountRecord[]): void => {};
  getAccounts.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
  const opening = openPalette();
  parts.commandPalette.dismiss();
  answer([]);
  await opening;
  expect(isOpen()).toBe(false);

  parts.commandPalette.request();
  parts.commandPalette.dismiss();
  await parts.commandPalette.open(strip);
  expect(isOpen()).toBe(false);
});

it('opens without accounts when they cannot be read', async () => {
  getAccounts.mockRejectedValue(new Error('locked'));
  await openPalette();
  expect(isOpen()).toBe(true);
  parts.commandPalette.select('switch-account:b');
  expect(isOpen()).toBe(true);
});

it.each(['check-for-updates', 'format-disk', 'quick-log-from-text'])(
  'stays open when "%s" is asked for and cannot run',
  async (id) => {
    await openPalette();
    parts.commandPalette.select(id, 'no time in here');
    expect(isOpen()).toBe(true);
  },
);

it('closes and runs what was chosen', async () => {
  const choose = async (id: string, text?: string) => {
    await openPalette();
    parts.commandPalette.select(id, text);
    expect(isOpen()).toBe(false);
  };
  await choose('notepad');
  expect(actions.openNotepad).toHaveBeenCalledOnce();
  await choose('quick-log-from-text', ' 2h review ');
  expect(actions.openQuickLogTimeWithText).toHaveBeenCalledWith('2h review');
  await choose('pause-time-assistant:30');
  await choose('pause-time-assistant:until-resumed');
  expect(actions.pauseTimeAssistant.mock.calls).toEqual([[30], [undefined]]);
  await choose('switch-account:b');
  const account = { accountUuid: 'b', accountName: 'Agency' };
  await vi.waitFor(() => expect(toStrip).toHaveBeenLastCalledWith('switch-account', account));
});
