import { useAccountStore } from '@shared/accounts/account-store';
import { loadDrafts } from '@shared/page/useKeptDraft';
import { createTestBridge } from '@shared/testing/bridge';
import { accountRecord, jsonReply } from '@shared/testing/records';
import { flushPromises, mount } from '@vue/test-utils';
import { createPinia, setActivePinia } from 'pinia';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import QuickLogTimeWindow from './QuickLogTimeWindow.vue';

beforeEach(() => void vi.spyOn(console, 'error').mockImplementation(() => {}));
afterEach(() => void vi.useRealTimers());

it('logs on the day of the last input, and shows it once that is over', async () => {
  vi.useFakeTimers({ now: new Date(2025, 2, 12, 18), toFake: ['Date'] });
  const pinia = createPinia();
  setActivePinia(pinia);
  const sent: unknown[] = [];
  const { desktop, emit } = createTestBridge({
    takeQuickLogTimePrefill: async () => ({ text: '1h 30m review' }),
    async apiRequest({ body }) {
      if (body?.kind === 'json') sent.push(JSON.parse(body.text));
      return jsonReply({
        STATUS: 'OK',
        timeLogId: '5',
        timelogs: [],
        projects: [],
        tasks: [{ id: 3 }],
      });
    },
  });
  useAccountStore().setCurrentAccount(accountRecord('a'), true);
  const page = mount(QuickLogTimeWindow, { props: { drafts: [] }, global: { plugins: [pinia] } });
  emit('task-selected', { id: 3, content: 'Review' });
  await flushPromises();

  expect(page.text()).not.toContain('Use today');
  vi.setSystemTime(new Date(2025, 2, 13, 9));
  document.dispatchEvent(new Event('visibilitychange'));
  await flushPromises();
  expect(page.text()).toContain('March 12');
  await page
    .findAll('button')
    .find((button) => button.text() === 'Log time')
    ?.trigger('click');
  await vi.waitFor(() => expect(desktop.closeQuickLogTimeWindow).toHaveBeenCalled());
  expect(sent).toMatchObject([{ 'time-entry': { date: '20250312', hours: 1, minutes: 30 } }]);
});

it('shows the day of the input also when the account has changed since, unseen', async () => {
  vi.useFakeTimers({ now: new Date(2025, 2, 12, 18), toFake: ['Date'] });
  const pinia = createPinia();
  setActivePinia(pinia);
  createTestBridge({
    takeQuickLogTimePrefill: async () => ({ text: '45m call' }),
    apiRequest: async () => jsonReply({ projects: [] }),
  });
  useAccountStore().setCurrentAccount(accountRecord('a'), true);
  const page = mount(QuickLogTimeWindow, { props: { drafts: [] }, global: { plugins: [pinia] } });
  await flushPromises();
  page.getComponent({ name: 'ProjectTarget' }).props('choice').pickProject('1');
  await flushPromises();

  vi.setSystemTime(new Date(2025, 2, 13, 9));
  useAccountStore().setCurrentAccount(accountRecord('b'), true);
  await flushPromises();
  document.dispatchEvent(new Event('visibilitychange'));
  await flushPromises();
  expect(page.text()).toContain('March 12');
});

it.each([
  ['was not sent', 'before this time was logged', null],
  ['was refused', 'before this time was logged', () => jsonReply({}, 422)],
  ['may be logged', 'may have been saved', () => new Promise<never>(() => {})],
])('goes on after a window that ended with time that %s', async (_what, notice, answer) => {
  vi.useFakeTimers({ now: new Date(2025, 2, 12, 18), toFake: ['Date'] });
  let disk: string | null = null;
  const wasOnDisk = vi.fn();
  let text: string | null = '45m call with Ann';
  async function openWindow() {
    const pinia = createPinia();
    setActivePinia(pinia);
    const { emit } = createTestBridge({
      takeQuickLogTimePrefill: async () => (text ? { text } : null),
      getKeptDraft: async () => disk,
      keepDraft: async (_name, kept) => {
        disk = kept;
        wasOnDisk(kept);
        return true;
      },
      apiRequest: async ({ method }) =>
        (method === 'POST' && answer?.()) ||
        jsonReply({ timelogs: [], projects: [], tasks: [{ id: 3 }] }),
    });
    useAccountStore().setCurrentAccount(accountRecord('a'), true);
    const drafts = await loadDrafts('quickLogTime');
    const page = mount(QuickLogTimeWindow, { props: { drafts }, global: { plugins: [pinia] } });
    await flushPromises();
    return { page, emit };
  }
  const { page, emit } = await openWindow();
  emit('task-selected', { id: 3, content: 'Review' });
  await vi.waitFor(() => expect(disk).toContain('Review'));
  if (answer) {
    await page
      .findAll('button')
      .find((button) => button.text() === 'Log time')
      ?.trigger('click');
    const sent = expect.stringContaining('sentAt');
    await vi.waitFor(() => expect(wasOnDisk).toHaveBeenCalledWith(sent));
    if (!notice.includes('saved')) await vi.waitFor(() => expect(disk).not.toContain('sentAt'));
  }

  vi.setSystemTime(new Date(2025, 2, 13, 9));
  page.unmount();
  // Another text has the window to itself.
  text = '2h design';
  const other = (await openWindow()).page;
  expect(other.text()).not.toContain('Review');
  const cancel = other.findAll('button').find((button) => button.text() === 'Cancel');
  await cancel?.trigger('click');
  text = null;
  const next = (await openWindow()).page.text();
  const parts = [notice, '45m call with Ann', 'Review', 'March 12'];
  for (const part of parts) expect(next).toContain(part);
});

it('logs what was asked for once the name of its project is there, and names the account', async () => {
  const pinia = createPinia();
  setActivePinia(pinia);
  let giveProjects = (): void => {};
  const projects = new Promise<void>((resolve) => (giveProjects = resolve));
  const posts: string[] = [];
  createTestBridge({
    takeQuickLogTimePrefill: async () => null,
    async apiRequest({ method, url }) {
      const { pathname } = new URL(url);
      if (method === 'POST') posts.push(pathname);
      if (pathname.endsWith('/projects.json')) await projects;
      return jsonReply({
        STATUS: 'OK',
        timeLogId: '5',
        timelogs: [],
        projects: [{ id: 1, name: 'A' }],
      });
    },
  });
  const accounts = useAccountStore();
  accounts.accounts = [accountRecord('a'), accountRecord('b')];
  accounts.setCurrentAccount(accounts.accounts[0], true);
  const form = { minutes: 45, date: '', description: 'Call', isBillable: false };
  const kept = { format: 1, accountUuid: 'a', line: '', form, projectId: '1', task: null };
  const props = { drafts: [JSON.stringify(kept)] };
  const page = mount(QuickLogTimeWindow, { props, global: { plugins: [pinia] } });
  await flushPromises();
  expect(page.text()).toContain(accounts.currentAccount?.account.installation.name);
  await page
    .findAll('button')
    .find((button) => button.text() === 'Log time')
    ?.trigger('click');
  await flushPromises();
  expect(posts).toEqual([]);
  giveProjects();
  await vi.waitFor(() => expect(posts).toEqual(['/projects/1/time_entries.json']));
});

it('goes on with what it can use of a kept log', async () => {
  const pinia = createPinia();
  setActivePinia(pinia);
  createTestBridge({ apiRequest: async () => jsonReply({ projects: [] }) });
  useAccountStore().setCurrentAccount(accountRecord('a'), true);
  const form = { minutes: 45, date: 'soon', description: null };
  const kept = { format: 1, accountUuid: 'a', line: 7, form, projectId: {}, task: 'Call' };
  const props = { drafts: [JSON.stringify(kept)] };
  const page = mount(QuickLogTimeWindow, { props, global: { plugins: [pinia] } });
  await flushPromises();
  expect(page.text()).toContain('before this time was logged');
  expect(page.get('[role=spinbutton]').attributes('aria-valuenow')).toBe('45');
  expect(page.text()).not.toContain('Use today');
});
