import type { AccountRecord } from '@common/accounts/records';
import { runControl } from '@dev/desktop/controls';
import type { MenuEntry } from '@dev/desktop/electron/system/menu-controls';
import { BrowserWindow } from 'electron';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { capabilitiesFor } from '../app-mode/app-mode';
import { TrayHandler } from './tray';

vi.mock('@main/shared/logger', () => ({ log: vi.fn() }));

const { platform } = process;
const actions = {
  showMainWindow: vi.fn(),
  showDocumentEditor: vi.fn(),
  showTimerApp: vi.fn(),
  saveStayOnTop: vi.fn(() => Promise.resolve()),
  showTimeAssistant: vi.fn(),
  showSettings: vi.fn(),
  showQuickLogTime: vi.fn(),
  showQuickAddTask: vi.fn(),
  showNotepad: vi.fn(),
  showSendFeedback: vi.fn(),
  showReportProblem: vi.fn(),
  switchAccount: vi.fn(),
  pauseTimeAssistant: vi.fn(),
  resumeTimeAssistant: vi.fn(),
  quit: vi.fn(),
};
let tray: TrayHandler;
let timerWindow: BrowserWindow | null;

function createTray(on: NodeJS.Platform = 'win32', { isShown = true } = {}): void {
  Object.defineProperty(process, 'platform', { value: on });
  const timerAppWindowManager = {
    get window() {
      return timerWindow;
    },
    isSeen: () => timerWindow?.isFocused(),
  } as never;
  tray = new TrayHandler({ capabilities: capabilitiesFor('both'), timerAppWindowManager }, actions);
  if (isShown) tray.show();
}

const menu = async () => (await runControl('menus.read', ['tray'])) as MenuEntry[] | null;
const choose = (...path: string[]) => runControl('menus.choose', ['tray', path]);

beforeEach(() => {
  vi.useFakeTimers();
  vi.clearAllMocks();
  timerWindow = null;
});
afterEach(() => {
  tray.hide();
  timerWindow?.destroy();
  Object.defineProperty(process, 'platform', { value: platform });
  vi.useRealTimers();
});

it('leaves the keyboard where it is when it warms its menu up', () => {
  const window = new BrowserWindow();
  createTray('win32');
  vi.advanceTimersByTime(505);
  expect(window.isFocused()).toBe(false);
  vi.advanceTimersByTime(10);
  expect(window.isFocused()).toBe(true);
  window.destroy();
});

it('has no icon on Linux, where every call is harmless', async () => {
  createTray('linux');
  tray.updateFromSettings({ showTrayTime: true });
  tray.setTitle(' 1:00');
  tray.updateMenu();
  vi.runAllTimers();
  expect(await runControl('tray.read', [])).toEqual([]);
});

it('shows the time beside the icon while the user wants it', async () => {
  createTray('darwin');
  const title = async () => (await runControl('tray.read', [])) as { title: string }[];
  tray.updateFromSettings({ showTrayTime: true });
  tray.setTitle(' 1:00');
  expect(await title()).toMatchObject([{ title: ' 1:00' }]);
  tray.updateFromSettings({ showTrayTime: false });
  expect(await title()).toMatchObject([{ title: '' }]);
});

it('shows what windows said of the timer before there was an icon', async () => {
  createTray('darwin', { isShown: false });
  tray.updateFromSettings({ showTrayTime: true });
  tray.updateCurrentTimer({ _id: '1', name: 'Layout', active: false });
  tray.setTitle(' 1:00');
  tray.show();
  expect(await runControl('tray.read', [])).toMatchObject([{ title: ' 1:00' }]);
  expect((await menu())?.map(({ label }) => label)).toContain('Start Timer');
});

it('follows the Timer window, once for calls that come together', async () => {
  createTray();
  timerWindow = new BrowserWindow({ show: false });
  const firstLabel = async () => (await menu())?.[2]?.label;
  await runControl('tray.click', []);
  expect(timerWindow.isVisible()).toBe(true);
  expect(await firstLabel()).toBe('Hide Timer');

  timerWindow.hide();
  tray.updateMenu();
  vi.advanceTimersByTime(150);
  tray.updateMenu();
  vi.advanceTimersByTime(150);
  expect(await firstLabel()).toBe('Hide Timer');
  vi.advanceTimersByTime(50);
  expect(await firstLabel()).toBe('Show Timer');
});

it('shows a Timer at the first click that lies behind another window', async () => {
  createTray();
  timerWindow = new BrowserWindow();
  const tabs = new BrowserWindow();
  await runControl('tray.click', []);
  expect(timerWindow.isFocused()).toBe(true);
  tabs.destroy();
});

it('keeps the Timer on top before there is a window for it', async () => {
  createTray();
  await choose('Keep Timer on Top');
  expect(actions.saveStayOnTop).toHaveBeenCalledWith(true);
  await vi.waitFor(() => expect(actions.showTimerApp).toHaveBeenCalledOnce());
  expect((await menu())?.find(({ label }) => label === 'Keep Timer on Top')?.checked).toBe(true);
});

it('switches to another account, whose mark comes with the switch', async () => {
  createTray();
  const accounts = ['Acme', 'Beta'].map(
    (name) => ({ uuid: name, account: { installation: { name } } }) as AccountRecord,
  );
  tray.updateAccounts(accounts, 'Acme');
  const marked = async () => {
    const submenu = (await menu())?.find(({ label }) => label === 'Accounts')?.items ?? [];
    return submenu.filter(({ checked }) => checked).map(({ label }) => label);
  };
  await choose('Accounts', 'Acme');
  expect(actions.switchAccount).not.toHaveBeenCalled();
  await choose('Accounts', 'Beta');
  expect(actions.switchAccount).toHaveBeenCalledWith('Beta', 'Beta');
  expect(await marked()).toEqual(['Acme']);
  tray.updateAccounts(accounts, 'Beta');
  expect(await marked()).toEqual(['Beta']);
});
