import type { AccountRecord } from '@common/accounts/records';
import { runControl } from '@dev/desktop/controls';
import type { ShownNotification } from '@dev/desktop/electron/system/notification';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { TabWindowParts } from '../parts';
import { addTestTab, createTestParts } from '../testing';
import { addSiteTab, writeLine } from './testing';

const accountOf = (uuid: string, name: string): AccountRecord =>
  ({
    uuid,
    account: { installation: { name }, user: { email: `priya@${uuid}.example` } },
  }) as AccountRecord;

const ACCOUNTS = [accountOf('acme', 'Acme'), accountOf('beta', 'Beta'), accountOf('gamma', 'Beta')];

let parts: TabWindowParts;
let seenBefore: number;

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  seenBefore = 0;
  seenBefore = (await notifications()).length;
  parts = createTestParts({ context: { dataManager: { getAccounts: async () => ACCOUNTS } } });
  parts.state.accountUuid = 'acme';
  for (const [tabId, accountUuid] of Object.entries(TABS)) {
    const tab = addSiteTab(parts, tabId, accountUuid);
    parts.notifications.watch(tabId, tab);
  }
});
afterEach(() => void vi.useRealTimers());

const TABS = { first: 'acme', second: 'acme', kept: 'beta', 'kept too': 'beta', third: 'gamma' };

const notifications = async (): Promise<ShownNotification[]> =>
  ((await runControl('notifications.read', [])) as ShownNotification[]).slice(seenBefore);

function tabOf(tabId: string) {
  const tab = parts.getLiveView(tabId);
  if (!tab) throw new Error(`There is no tab "${tabId}"`);
  return tab;
}

/** Shows the tab, as a switch does. */
function activate(tabId: string): void {
  parts.state.activeTabId = tabId;
  parts.state.tabLastActiveAt.set(tabId, Date.now());
  vi.advanceTimersByTime(1);
  parts.notifications.applyNotificationGates();
}

function keepTabs(): void {
  for (const tabId of ['kept', 'kept too', 'third']) parts.state.pinnedTabIds.add(tabId);
}

function relay(tabId: string, fields: object): void {
  const report = { shown: true, reason: 'through-app', active: false, title: '', relay: fields };
  writeLine(tabOf(tabId), `__LV_NOTIFY__${JSON.stringify(report)}`);
}

it('has each account notify through one tab, whichever is in front', () => {
  const gates = Object.keys(TABS).map((tabId) => {
    const { page } = tabOf(tabId);
    const run = vi.fn((_script: string) => Promise.resolve());
    vi.spyOn(page, 'mainFrame', 'get').mockReturnValue({
      framesInSubtree: [{ executeJavaScript: run }],
    } as unknown as Electron.WebFrameMain);
    return { tabId, run };
  });
  /** What the gate in each page was last told; only changes are told. */
  const told = (): string[] =>
    gates.flatMap(({ tabId, run }) => {
      const scripts = run.mock.calls.splice(0);
      expect(scripts.length).toBeLessThan(2);
      return scripts.map(([script]) => {
        const flags = script.match(/"(isActiveTab|notifyThroughApp|speaksForAccount)":true/g) ?? [];
        return [tabId, ...flags.map((flag) => flag.slice(1, 5))].join(' ');
      });
    });

  activate('first');
  expect(told()).toEqual(['first isAc', 'second', 'kept', 'kept too', 'third']);
  keepTabs();
  activate('second');
  const relayed = ['kept noti', 'kept too noti', 'third noti'];
  expect(told()).toEqual(['first', 'second isAc', ...relayed]);
  activate('kept');
  expect(told()).toEqual(['second spea', 'kept isAc noti', 'kept too']);
  activate('first');
  expect(told()).toEqual(['first isAc', 'second', 'kept noti', 'kept too noti']);

  parts.state.pinnedTabIds.clear();
  addTestTab(parts, 'assistant', { type: 'time-assistant', accountUuid: 'acme' });
  activate('assistant');
  expect(told()).toEqual(['first spea', 'kept', 'kept too', 'third']);
});

it("shows a kept tab's notification under its account's name, and leads back to it", async () => {
  keepTabs();
  activate('first');
  relay('kept', { title: 'Priya commented', body: 'Looks good', silent: true });
  relay('kept too', { title: 'Priya commented', body: 'Looks good' });
  relay('third', { title: 'Task due' });
  // Not kept for another account: its page shows them itself.
  relay('second', { title: 'False' });
  await expect.poll(notifications).toHaveLength(2);
  const [first, second] = await notifications();
  expect(first).toMatchObject({ body: 'Priya commented\nLooks good', silent: true });
  expect([first?.title, second?.title]).toEqual([
    'Beta (priya@beta.example)',
    'Beta (priya@gamma.example)',
  ]);

  const send = vi.spyOn(parts, 'sendToRenderer');
  parts.window?.minimize();
  await runControl('notifications.click', [first?.id]);
  expect(send).toHaveBeenCalledWith('tab-activate-requested', { tabId: 'kept' });
  expect(parts.window?.isMinimized()).toBe(false);

  vi.advanceTimersByTime(6000);
  relay('kept', { title: 'Priya commented', body: 'Looks good' });
  await expect.poll(notifications).toHaveLength(3);
});

it('shows the tab whose notification was clicked, not one that only says so', async () => {
  keepTabs();
  activate('second');
  activate('kept');
  const send = vi.spyOn(parts, 'sendToRenderer').mockImplementation(() => {});
  const isClicked = vi.fn(async () => false);
  for (const tabId of ['first', 'second']) {
    vi.spyOn(tabOf(tabId).page, 'executeJavaScriptInIsolatedWorld').mockImplementation(isClicked);
  }
  const click = async (tabId: string): Promise<void> => {
    writeLine(tabOf(tabId), '__LV_NOTIFY__{"clicked":true}');
    await isClicked.mock.results.at(-1)?.value;
  };
  await click('second');
  expect(send).not.toHaveBeenCalled();
  isClicked.mockResolvedValue(true);
  await click('first');
  expect(send).not.toHaveBeenCalled();
  await click('second');
  expect(send).toHaveBeenCalledWith('tab-activate-requested', { tabId: 'second' });
});
