import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { addTestTab, createTestParts } from '../testing';

const SITE = 'https://acme.lumivane.example/';
const PAGE = `${SITE}app/settings`;
const PARTNER = 'https://connect.partner.example/oauth/authorize';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function connect() {
  const parts = createTestParts();
  const tab = addTestTab(parts, 'one', {
    url: PAGE,
    title: 'Settings',
    accountUuid: 'acme',
    accountRootUrl: SITE,
  });
  const { connectMode } = parts;
  connectMode.startConnectInTab(tab, PARTNER, { redirected: false });
  const arrive = (url: string): void => {
    vi.mocked(tab.page.getURL).mockReturnValue(url);
    tab.title = 'Allow access?';
    connectMode.noteArrival(tab, url);
  };
  return { connectMode, tab, arrive };
}

it('keeps what the tab showed for ten minutes, and names the host as long as it is there', () => {
  const { connectMode, tab, arrive } = connect();
  arrive(PARTNER);
  const state = () => [
    connectMode.isInConnect(tab.page),
    connectMode.connectTabTitle(tab, tab.page.getURL()),
    connectMode.keptUrlOf(tab),
    connectMode.keptTitleOf(tab),
  ];
  vi.advanceTimersByTime(600_000);
  expect(state()).toEqual([true, 'Connect — connect.partner.example', PAGE, 'Settings']);
  vi.advanceTimersByTime(1);
  const title = 'Connect — connect.partner.example';
  expect(state()).toEqual([false, title, PARTNER, 'Allow access?']);
  arrive(PAGE);
  expect(state()).toEqual([false, null, PAGE, 'Allow access?']);
});

it.each([
  ['a sign-in relay', 'https://sso.lumivane.example/x', true],
  ['the site', `${SITE}app/settings?connected=1`, false],
  ['another page of the service', 'https://www.lumivane.example/', false],
])('goes on at %s: %s', (_name, url, goesOn) => {
  const { connectMode, tab, arrive } = connect();
  arrive(url);
  expect(connectMode.isConnectInTab(tab)).toBe(goesOn);
});

it('is over when the tab never left its site', () => {
  const { connectMode, tab } = connect();
  connectMode.endStaleConnectInTab(tab);
  expect(connectMode.isConnectInTab(tab)).toBe(false);
});
