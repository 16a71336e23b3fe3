import type { AccountRecord } from '@common/accounts/records';
import { clipboard } from 'electron';
import { beforeEach, expect, it, vi } from 'vitest';
import type { TabWindowParts } from '../parts';
import { unloadedPlaceholder } from '../state';
import { createTestParts } from '../testing';
import { addSiteTab, writeLine } from './testing';

const accountOf = (uuid: string): AccountRecord =>
  ({ uuid, account: { installation: { url: `https://${uuid}.example/` } } }) as AccountRecord;
const PEOPLE = 'https://acme.example/people';

let parts: TabWindowParts;
const toasts = { show: vi.fn(), hide: vi.fn() };
const sent = vi.fn();

function openWindow(platformString: 'linux' | 'darwin' = 'linux'): void {
  const getAccounts = async () => [accountOf('acme'), accountOf('beta')];
  const context = { platformString, dataManager: { getAccounts } };
  parts = createTestParts({ context: context as never, fakes: { toasts } });
  Object.assign(parts.state, { accountUuid: 'acme', activeTabId: 'home' });
  vi.spyOn(parts, 'sendToRenderer').mockImplementation(sent);
}

beforeEach(() => {
  vi.clearAllMocks();
  openWindow();
});

/** What the window says when the person comes back after copying the text. */
async function offerOf(text: string) {
  await clipboard.writeText(text);
  toasts.show.mockClear();
  await parts.pasteLinks.offerFromClipboard();
  return toasts.show.mock.calls[0]?.[0];
}

it('offers a link that was copied in another app, once', async () => {
  const offer = await offerOf(PEOPLE);
  expect(offer).toMatchObject({ message: 'Open the link you copied?', duration: 10_000 });
  expect(await offerOf(PEOPLE)).toBeUndefined();
  // The next account's tabs would take the place of the new one.
  parts.firstTab.accountIsChosen();
  offer.action.run();
  expect(sent).not.toHaveBeenCalled();
  parts.firstTab.isShown();
  expect(sent).toHaveBeenCalledWith('tab-new-window', { url: PEOPLE, accountUuid: 'acme' });

  await clipboard.writeText(`${PEOPLE}/1`);
  await parts.pasteLinks.noteWindowLeft();
  expect(await offerOf(`${PEOPLE}/1`)).toBeUndefined();
  parts.pasteLinks.noteCopied(`${PEOPLE}/2`);
  expect(await offerOf(`${PEOPLE}/2`)).toBeUndefined();

  // It remembers a hundred links.
  for (let copied = 0; copied < 100; copied++) parts.pasteLinks.noteCopied(`link-${copied}`);
  expect(await offerOf(PEOPLE)).toBeDefined();
});

it('offers nothing that the active tab shows', async () => {
  const tab = addSiteTab(parts, 'tab', 'acme');
  parts.state.activeTabId = 'tab';
  expect(await offerOf(tab.page.getURL())).toBeUndefined();
});

it('reads the clipboard of a Mac only when somebody pastes', async () => {
  openWindow('darwin');
  const read = vi.spyOn(clipboard, 'readText');
  expect(await offerOf(PEOPLE)).toBeUndefined();
  await parts.pasteLinks.noteWindowLeft();
  expect(await parts.pasteLinks.linkForAccount('acme')).toBeNull();
  expect(read).not.toHaveBeenCalled();
  await parts.pasteLinks.pasteLanded('tab-bar');
  expect(sent).toHaveBeenCalledWith('tab-new-window', { url: PEOPLE, accountUuid: 'acme' });
});

it("believes a page's word of a paste only with the nonce of this run", async () => {
  await clipboard.writeText(PEOPLE);
  const tab = addSiteTab(parts, 'tab', 'acme');
  const run = vi.spyOn(tab.page, 'executeJavaScriptInIsolatedWorld').mockResolvedValue(undefined);
  parts.pasteLinks.armPage(tab.page, () => 'acme');
  tab.page.emit('dom-ready');
  await vi.waitFor(() => expect(run).toHaveBeenCalled());
  const [line = ''] = /__LV_PASTE_LINK__:[\da-f]{32}/.exec(JSON.stringify(run.mock.calls)) ?? [];

  const read = vi.spyOn(clipboard, 'readText');
  writeLine(tab, '__LV_PASTE_LINK__:');
  writeLine(tab, `__LV_PASTE_LINK__:${'0'.repeat(32)}`);
  writeLine(tab, `${line} `);
  expect(read).not.toHaveBeenCalled();
  writeLine(tab, line);
  await vi.waitFor(() => expect(sent).toHaveBeenCalledWith('tab-new-window', expect.anything()));

  run.mockClear();
  vi.spyOn(tab.page, 'getURL').mockReturnValue('https://partner.example/');
  tab.page.emit('dom-ready');
  await new Promise(setImmediate);
  expect(run).not.toHaveBeenCalled();
});

it('loads a link into a tab of its site, also one without a page', async () => {
  const live = addSiteTab(parts, 'live', 'acme');
  const load = vi.spyOn(live.page, 'loadURL').mockResolvedValue();
  const unloaded = unloadedPlaceholder({ url: 'https://acme.example/', accountUuid: 'acme' });
  parts.state.browserViews.set('unloaded', unloaded);
  addSiteTab(parts, 'other', 'beta');
  await clipboard.writeText(PEOPLE);

  await parts.pasteLinks.pasteLinkIntoTab('live');
  expect(load).toHaveBeenCalledWith(PEOPLE);
  await parts.pasteLinks.pasteLinkIntoTab('unloaded');
  expect(unloaded.evictedUrl).toBe(PEOPLE);
  const tabs = sent.mock.calls.map(([, payload]) => payload.tabId);
  expect(tabs).toEqual(['live', 'unloaded']);

  await parts.pasteLinks.pasteLinkIntoTab('other');
  const message = 'There’s no link to this tab’s site on the clipboard';
  expect(toasts.show).toHaveBeenLastCalledWith(expect.objectContaining({ message }));

  vi.spyOn(live.page, 'getURL').mockReturnValue('https://acme.example/launchpad/login');
  await parts.pasteLinks.pasteLinkIntoTab('live');
  const signIn = { message: 'Finish signing in first' };
  expect(toasts.show).toHaveBeenLastCalledWith(expect.objectContaining(signIn));
  expect(load).toHaveBeenCalledOnce();
});
