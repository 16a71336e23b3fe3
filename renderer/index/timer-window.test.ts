import type { PageBridge } from '@common/bridge/page-bridge';
import type { ApiReply } from '@common/requests/records';
import type { TimerRecord } from '@common/timers/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { useAlert } from '@shared/page/useAlert';
import { useSettingsStore } from '@shared/settings/settings-store';
import { createTestBridge } from '@shared/testing/bridge';
import { accountRecord, jsonReply } from '@shared/testing/records';
import { useTimerStore } from '@shared/timers/timer-store';
import { DOMWrapper, flushPromises, mount } from '@vue/test-utils';
import { createPinia, setActivePinia } from 'pinia';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import App from './App.vue';

const stored = (uuid: string, names: string[]): TimerRecord[] =>
  names.map((name, place) => ({
    _id: `${uuid}${place}`,
    name,
    project: '',
    tasklist: '',
    task: '',
    projectId: null,
    tasklistId: null,
    taskId: null,
    company: '',
    time: 60 * (place + 1),
    startedAt: null,
    description: '',
    estimateMins: 0,
    taskStatus: null,
    uuid,
    isSynced: false,
    lumivaneTimerId: null,
    lastSyncedAt: null,
    syncStatus: null,
    pendingSync: [],
  }));

async function openWindow({
  accounts = ['a', 'b'],
  settings = {},
  bridge = {},
}: { accounts?: string[]; settings?: object; bridge?: Partial<PageBridge> } = {}) {
  const timersOf: Record<string, TimerRecord[]> = {
    a: stored('a', ['Design', 'Invoices', 'Support']),
    b: stored('b', ['Planning']),
  };
  const known = accounts.map(accountRecord);
  const { desktop, emit, sent } = createTestBridge({
    dbGetSettings: async () => ({ _id: 's', ...settings }),
    dbGetAccounts: async () => known,
    dbLoadTimers: async ({ uuid } = {}) => structuredClone(timersOf[uuid ?? ''] ?? []),
    apiRequest: async () => jsonReply({ timers: [] }),
    isMaximized: async () => false,
    getWindowBounds: async () => ({ x: 0, y: 0, width: 900, height: 700 }),
    ...bridge,
  });
  const pinia = createPinia();
  setActivePinia(pinia);
  await useSettingsStore().loadSettings();
  await useAccountStore().loadAccounts();
  const page = mount(App, { attachTo: document.body, global: { plugins: [pinia] } });
  await flushPromises();
  sent.length = 0;
  const press = async (key: string, modifiers: KeyboardEventInit = {}) => {
    document.body.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, ...modifiers }));
    await flushPromises();
  };
  const click = async (name: string) => {
    const named = (button: Element) =>
      (button.getAttribute('aria-label') ?? button.textContent.trim()) === name;
    [...document.querySelectorAll('button')].findLast(named)?.click();
    await flushPromises();
  };
  return {
    ...{ desktop, emit, sent, page, press, click, known, timers: useTimerStore() },
    text: () => document.body.textContent,
    calls: (pattern: RegExp) =>
      sent
        .filter(({ channel }) => pattern.test(channel))
        .map(({ channel, args }) => [channel, ...args]),
  };
}

beforeEach(() => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  vi.stubGlobal('Notification', { permission: 'granted' });
});
afterEach(() => {
  vi.useRealTimers();
  // Each test opens a new window.
  sessionStorage.clear();
});

describe('the screen', () => {
  it('chooses a timer by the arrows, starts it by the space bar and deletes it when asked', async () => {
    const { press, click, timers, text } = await openWindow();
    expect(timers.selectedTimer?.name).toBe('Design');
    await press('ArrowDown');
    await press(' ');
    await press(' ', { repeat: true });
    expect(timers.activeTimer?.name).toBe('Invoices');
    await press('Delete');
    expect(text()).toContain('Delete "Invoices"?');
    // The question keeps the keys.
    await press('ArrowDown');
    await click('Delete');
    expect(timers.timers.map(({ name }) => name)).toEqual(['Design', 'Support']);
  });

  it('tells the tray of the selected timer, whichever runs', async () => {
    const { press, timers, calls } = await openWindow();
    const told = () => calls(/^tray-update-current-timer/).at(-1)?.[1];
    await press(' ');
    expect(told()).toMatchObject({ name: 'Design', active: true });
    await press('ArrowDown');
    const now = Date.now();
    expect(await timers.removeIdleSpan('a0', now, now)).toBe(0);
    await flushPromises();
    expect(told()).toMatchObject({ name: 'Invoices', active: false });
  });

  it('goes on with the running timer when it is loaded anew', async () => {
    const before = await openWindow();
    await before.press('ArrowDown');
    await before.press(' ');
    window.dispatchEvent(new Event('beforeunload'));
    expect(before.calls(/^db-save-timers/)).toHaveLength(1);
    before.page.unmount();
    expect((await openWindow()).timers.activeTimer?.name).toBe('Invoices');
  });

  it.each([
    ['another one', () => document.querySelectorAll<HTMLElement>('.timer-row')[1], 'Invoices'],
    ['the marked one', () => document.querySelector<HTMLElement>('.timer-row'), 'Design'],
  ])(
    'keeps to %s that was clicked before the service named the running timer',
    async (_, row, name) => {
      let answer = (_reply: ApiReply): void => {};
      const { timers } = await openWindow({
        bridge: {
          apiRequest: async ({ url }) =>
            url.includes('timers')
              ? new Promise<ApiReply>((resolve) => (answer = resolve))
              : jsonReply({}),
        },
      });
      row()?.click();
      await flushPromises();
      expect(timers.selectedTimer?.name).toBe(name);
      const running = {
        id: 7,
        taskId: 3,
        projectId: 2,
        running: true,
        duration: 60,
        intervals: [],
      };
      answer(jsonReply({ timers: [running] }));
      await vi.waitFor(() => expect(timers.activeTimer?.lumivaneTimerId).toBe(7));
      await flushPromises();
      expect(timers.selectedTimer?.name).toBe(name);
    },
  );

  it('finds a timer that the service started although its answer got lost', async () => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    const ids = { taskId: 3, projectId: 2 };
    const there = { ...ids, id: 7, running: false, duration: 60, intervals: [] };
    const { press, timers, click } = await openWindow({
      bridge: {
        dbLoadTimers: async () =>
          stored('a', ['Design']).map((timer) => ({
            ...timer,
            ...ids,
            isSynced: true,
            lumivaneTimerId: 7,
          })),
        apiRequest: async ({ url }) => {
          if (!url.includes('resume')) return jsonReply({ timers: [there] });
          Object.assign(there, { running: true, lastStartedAt: new Date().toISOString() });
          return { ...jsonReply(null, 0), error: 'reset', maybeSaved: true };
        },
      },
    });
    await press(' ');
    await click('OK');
    expect(timers.activeTimer).toBeUndefined();
    await vi.advanceTimersByTimeAsync(5000);
    expect(timers.activeTimer?.name).toBe('Design');
  });

  it('leaves the space bar to a focused button', async () => {
    const { page, timers } = await openWindow();
    const button = page.get('#settingsButton').element;
    button.dispatchEvent(new KeyboardEvent('keydown', { key: ' ', bubbles: true }));
    await flushPromises();
    expect(timers.activeTimer).toBeUndefined();
  });

  it('logs the time that a running timer has by now', async () => {
    vi.useFakeTimers({ toFake: ['Date', 'performance', 'setInterval', 'clearInterval'] });
    const { press, desktop } = await openWindow();
    await press(' ');
    vi.advanceTimersByTime(3_600_000);
    await press('s', { ctrlKey: true });
    expect(desktop.openLogTimeWindow.mock.lastCall?.[0]).toMatchObject({
      name: 'Design',
      time: 3660,
    });
  });

  it('marks a timer whose log was never confirmed, until somebody knows', async () => {
    const { emit, page } = await openWindow();
    const tell = async (unconfirmedLog: TimerRecord['unconfirmedLog']) => {
      emit('unconfirmed-log', { _id: 'a1', unconfirmedLog });
      await flushPromises();
      return page.findAll('[data-timer="a1"] [aria-label*="The 1h 30m sent on"]').length;
    };
    expect([await tell({ minutes: 90, sentAt: 0 }), await tell(null)]).toEqual([1, 0]);
  });

  it('deletes nothing when another window changed the account while it asked', async () => {
    const { press, click, timers, known, desktop } = await openWindow();
    await press('a', { ctrlKey: true });
    await press('Delete');
    useAccountStore().setCurrentAccount(known[1], true);
    await flushPromises();
    await click('Delete');
    expect(timers.timers).toHaveLength(1);
    expect(desktop.dbDeleteById).not.toHaveBeenCalled();
  });

  it('deletes all that the search shows, and nothing that it hides', async () => {
    const { press, click, timers } = await openWindow();
    expect(timers.selectedTimer?.name).toBe('Design');
    timers.searchText = 'o';
    await press('a', { ctrlKey: true });
    await press('Delete');
    await click('Delete');
    expect(timers.timers.map(({ name }) => name)).toEqual(['Design']);
  });

  it('shows the timers of the account that another window went on to', async () => {
    const { timers, known, text } = await openWindow();
    await timers.startTimer('a0');
    useAccountStore().setCurrentAccount(known[1], true);
    await flushPromises();
    expect(timers.timers.map(({ name }) => name)).toEqual(['Planning']);
    expect(text()).toContain('Paused ‘Design’ in a');
  });

  it('selects the timer that the change of account paused once its account is back', async () => {
    const { timers, known } = await openWindow();
    await timers.startTimer('a1');
    for (const account of [known[1], known[0]]) {
      useAccountStore().setCurrentAccount(account, true);
      await flushPromises();
    }
    expect(timers.selectedTimer?.name).toBe('Invoices');
  });

  it('asks also for the account that it shows, since the app may be on its way to another', async () => {
    const { page, desktop } = await openWindow();
    await page.get('.account-button').trigger('click');
    await page.get('[role="menuitem"] .current').trigger('click');
    expect(desktop.requestAccountSwitch).toHaveBeenCalledWith('a');
  });

  it('keeps what was typed for a new timer while another account gets one', async () => {
    const { press, click, known, timers } = await openWindow();
    const name = () => document.querySelector<HTMLInputElement>('.modal-overlay input');
    const goTo = async (account = known[0]) => {
      useAccountStore().setCurrentAccount(account, true);
      await flushPromises();
    };
    for (const [account, text] of [
      [known[0], 'Half a sentence'],
      [known[1], 'Call'],
    ] as const) {
      await goTo(account);
      await press('n', { ctrlKey: true });
      await new DOMWrapper(name()).setValue(text);
    }
    await click('Add timer');
    expect(timers.timers.map((timer) => timer.name)).toEqual(['Planning', 'Call']);
    expect(name()).toBeNull();
    await goTo(known[0]);
    expect(name()?.value).toBe('Half a sentence');
  });

  it.each([false, true])(
    'goes on with another account when its own was removed, with the tabbed window: %s',
    async (tabs) => {
      vi.stubGlobal('__APP_FLAGS__', { capabilities: { tabs } });
      const { known, emit, calls, timers } = await openWindow();
      known.shift();
      emit('accounts-updated');
      await vi.waitFor(() => {
        expect(timers.timers.map(({ name }) => name)).toEqual(['Planning']);
        // Only one window tells the others.
        expect(calls(/^account-changed/)).toHaveLength(tabs ? 0 : 1);
      });
    },
  );

  it('loads the timers once when the change is its own', async () => {
    const { emit, desktop, timers } = await openWindow();
    desktop.dbLoadTimers.mockClear();
    emit('switch-account', { accountUuid: 'b' });
    await vi.waitFor(() => expect(timers.timers).toHaveLength(1));
    await flushPromises();
    expect(desktop.dbLoadTimers).toHaveBeenCalledOnce();
  });

  it('marks rows by clicks, and acts on the one that the menu was opened for', async () => {
    const { click, timers, page } = await openWindow();
    const row = (name: string) =>
      page.findAll('.timer-row').find((found) => found.text().includes(name));
    await row('Invoices')?.trigger('click');
    await row('Support')?.trigger('click', { ctrlKey: true });
    expect([...timers.selectedTimerIds]).toEqual(['a1', 'a2']);
    expect(timers.selectedTimer?.name).toBe('Invoices');

    // The menu key asks at the list itself.
    await page.get('[role=grid]').trigger('contextmenu');
    await flushPromises();
    await click('Duplicate timer');
    expect(timers.timers.at(-1)).toMatchObject({ name: 'Invoices', time: 0 });

    await row('Design')?.trigger('contextmenu');
    await flushPromises();
    await click('Duplicate timer');
    expect(timers.timers.at(-1)).toMatchObject({ name: 'Design', time: 0, isSynced: false });
    await row('Support')?.trigger('dblclick');
    expect(document.querySelector('.modal-overlay')?.textContent).toContain('Edit timer');
  });

  it('lets no press or focus on a timer reach another one that takes its row', async () => {
    const { timers, page } = await openWindow();
    const search = async (text: string) => {
      timers.searchText = text;
      await flushPromises();
    };
    await search('Design');
    const start = page.get<HTMLButtonElement>('.timer-row .start-stop');
    start.element.focus();
    await start.trigger('mousedown', { detail: 1 });
    await search('Invoices');
    expect(page.get('.timer-row').text()).toContain('Invoices');
    expect(start.element.isConnected).toBe(true);
    expect(document.activeElement).toBe(document.body);
    await start.trigger('click', { detail: 1 });
    expect(timers.activeTimer).toBeUndefined();

    await start.trigger('mousedown', { detail: 1 });
    await start.trigger('click', { detail: 1 });
    expect(timers.activeTimer?.name).toBe('Invoices');
  });

  it.each(['.timer-row .start-stop', '.time-display-button'])(
    'takes two quick clicks on %s for one press',
    async (button) => {
      const { timers, page } = await openWindow();
      await page.get(button).trigger('mousedown', { detail: 1 });
      for (const detail of [1, 2]) await page.get(button).trigger('click', { detail });
      expect(timers.activeTimer?.name).toBe('Design');
    },
  );

  it('starts a timer by its row also after the clock was set back', async () => {
    const { timers, page } = await openWindow();
    vi.useFakeTimers({ now: Date.now() - 3_600_000, toFake: ['Date'] });
    const start = page.get('.timer-row .start-stop').element;
    for (const type of ['mousedown', 'click']) {
      start.dispatchEvent(new MouseEvent(type, { detail: 1, bubbles: true }));
    }
    expect(timers.activeTimer?.name).toBe('Design');
  });

  it('asks for an account when there is none', async () => {
    const { desktop, text } = await openWindow({ accounts: [] });
    expect(desktop.openAddAccountWindow).toHaveBeenCalledOnce();
    expect(text()).toContain('Welcome to Lumivane');
  });

  it('knows of no timers and asks for a sign-in while the session has ended', async () => {
    let status = 401;
    let answer = () => {};
    const answered = new Promise<void>((resolve) => (answer = resolve));
    const apiRequest = () => answered.then(() => jsonReply({ timers: [] }, status));
    const { text, click } = await openWindow({ accounts: ['c'], bridge: { apiRequest } });
    expect(text()).toContain('Loading your timers');
    expect(text()).not.toContain('No timers yet');
    answer();
    await flushPromises();
    expect(text()).toContain('You may need to sign in again.');
    expect(text()).not.toContain('No timers yet');
    status = 200;
    await click('Retry');
    expect(text()).not.toContain('sign in');
    expect(text()).toContain('No timers yet');
  });

  it('marks the running timer that comes when the service answers again', async () => {
    const running = { id: 7, taskId: 3, projectId: 2, running: true, duration: 60, intervals: [] };
    let status = 503;
    const apiRequest = async () => jsonReply({ timers: [running] }, status);
    const { timers, emit } = await openWindow({ accounts: ['c'], bridge: { apiRequest } });
    status = 200;
    emit('websocket-auth-state-changed', true);
    await vi.waitFor(() =>
      expect(timers.selectedTimers).toMatchObject([{ lumivaneTimerId: 7, active: true }]),
    );
  });

  it('hands a chosen task to the dialog that asked, once and only if it is of the account', async () => {
    const { press, click, emit } = await openWindow();
    const name = () => document.querySelector<HTMLInputElement>('.modal-overlay input')?.value;
    const choose = async (content: string, accountUuid: string) => {
      emit('task-selected', { id: 5, content, accountUuid });
      await flushPromises();
      return name();
    };
    await press('n', { ctrlKey: true });
    await click('Select...');
    expect(await choose('Of another account', 'b')).toBe('');
    await click('Select...');
    expect(await choose('Chosen', 'a')).toBe('Chosen');
    expect(await choose('Not asked for', 'a')).toBe('Chosen');
  });
});

describe('compact mode', () => {
  beforeEach(() => vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] }));

  it('makes the window a chip on top, and gives it its size back', async () => {
    const { press, click, calls, sent, text } = await openWindow({
      settings: { stayOnTop: false },
    });
    const toggle = { ctrlKey: true, shiftKey: true };
    await press('M', toggle);
    // A second request while the first is carried out.
    await press('M', toggle);
    await vi.advanceTimersByTimeAsync(1000);
    expect(calls(/^window-set/)).toEqual([
      ['window-set-min-size', 205, 130],
      ['window-set-size', 205, 130],
      ['window-set-resizable', false],
      ['window-set-button-visibility', false],
      ['window-set-always-on-top', true],
      ['window-set-skip-taskbar', false],
    ]);
    expect(useSettingsStore().compactMode).toBe(true);

    sent.length = 0;
    // A dialog needs the full window.
    await press('Delete');
    await vi.advanceTimersByTimeAsync(1000);
    expect(calls(/^window-(set-size|set-always|ensure)/)).toEqual([
      ['window-set-always-on-top', false],
      ['window-set-size', 900, 700],
      ['window-ensure-visible'],
    ]);
    expect(useSettingsStore().compactMode).toBe(false);
    expect(text()).toContain('Delete "Design"?');
    await click('Cancel');
  });

  it('ends also for a dialog that is asked for while the window grows small', async () => {
    const takePendingTimeSummary = async () => true;
    const settings = { compactMode: true };
    const { text } = await openWindow({ settings, bridge: { takePendingTimeSummary } });
    await vi.waitFor(() => expect(text()).toContain('Time summary'));
    expect(useSettingsStore().compactMode).toBe(false);
  });

  it('adds and logs timers in windows of their own', async () => {
    const { press, click, desktop } = await openWindow({ settings: { compactMode: true } });
    await vi.advanceTimersByTimeAsync(1000);
    await press('n', { ctrlKey: true });
    await press('s', { ctrlKey: true });
    expect(desktop.openAddTimerWindow.mock.calls[0]?.[0].existingTimers).toHaveLength(3);
    expect(desktop.openLogTimeWindow.mock.calls[0]?.[0].name).toBe('Design');
    expect(useSettingsStore().compactMode).toBe(true);

    // What went wrong needs more room than the chip has.
    void useAlert().showError('Out of reach');
    await vi.advanceTimersByTimeAsync(1000);
    expect(useSettingsStore().compactMode).toBe(false);
    await click('OK');
  });
});
