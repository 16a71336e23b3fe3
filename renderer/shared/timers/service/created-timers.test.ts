import type { ApiReply, ApiRequest } from '@common/requests/records';
import type { ServiceTimer, TimerRecord } from '@common/timers/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { createTestBridge } from '@shared/testing/bridge';
import { accountRecord, jsonReply } from '@shared/testing/records';
import { flushPromises } from '@vue/test-utils';
import { createPinia, setActivePinia } from 'pinia';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { commitNewTimer, prepareNewTimer } from '../new-timer/prepare-new-timer';
import { newTimerRecord } from '../timer-record';
import { useTimerStore } from '../timer-store';

/*
 * The service creates timer 7, and takes its time to say so. It knows timer 8, too, and runs one at a time.
 */

const START = Date.parse('2027-03-04T10:00:00Z');
const NEW = 7;
const OTHER = 8;

function createService() {
  const timers = new Map<number, ServiceTimer>();
  function pause(timer: ServiceTimer): void {
    const since = Date.parse(timer.lastStartedAt ?? '');
    if (timer.running) timer.duration += Math.round((Date.now() - since) / 1000);
    timer.running = false;
  }
  function runOnly(timer: ServiceTimer): void {
    for (const other of timers.values()) pause(other);
    Object.assign(timer, { running: true, lastStartedAt: new Date().toISOString() });
  }
  const add = (id: number): ServiceTimer => {
    const timer = { id, taskId: id, projectId: 2, description: '', running: false, duration: 0 };
    timers.set(id, timer);
    return timer;
  };
  add(OTHER);
  return {
    timers,
    answer({ url, method = 'GET', body }: ApiRequest): ApiReply {
      if (url.includes('tasks/')) return jsonReply({ 'todo-item': { content: 'Its task' } });
      const id = Number(/timers\/(\d+)/.exec(url)?.[1]);
      if (method === 'POST') runOnly(add(NEW));
      else if (!id) return jsonReply({ timers: [...timers.values()] });
      const timer = timers.get(id || NEW);
      if (!timer) return jsonReply(null, 404);
      if (url.includes('resume')) runOnly(timer);
      else if (url.includes('pause')) pause(timer);
      else if (method === 'DELETE') timers.delete(id);
      else if (method === 'PUT' && body?.kind === 'json') {
        const { seconds, description } = JSON.parse(body.text).timer;
        timer.duration = seconds ?? timer.duration;
        timer.description = description ?? timer.description;
      }
      return jsonReply({ timer: { ...timer } });
    },
  };
}

async function openPage(stored: Partial<TimerRecord>[] = []) {
  setActivePinia(createPinia());
  const service = createService();
  const documents = new Map<string, TimerRecord>();
  for (const fields of [{ lumivaneTimerId: OTHER, taskId: OTHER, name: 'Other' }, ...stored]) {
    const id = `${documents.size + 1}`;
    const synced = { uuid: 'a', isSynced: true, projectId: 2 };
    documents.set(id, newTimerRecord({ ...synced, ...fields }, id, START));
  }
  let answerCreation = (): void => {};
  createTestBridge({
    dbLoadTimers: async ({ uuid } = {}) =>
      structuredClone([...documents.values()].filter((timer) => !uuid || timer.uuid === uuid)),
    async dbAddTimer(timer) {
      documents.set(timer._id ?? '', timer as TimerRecord);
      return timer as TimerRecord;
    },
    async dbEditTimer(edit) {
      const known = documents.get(edit._id);
      if (known) documents.set(edit._id, { ...known, ...edit });
      return known ? 1 : 0;
    },
    dbDeleteById: async (id) => Number(documents.delete(id)),
    async apiRequest(request) {
      const reply = service.answer(request);
      if (request.method === 'POST') {
        await new Promise<void>((resolve) => (answerCreation = resolve));
      }
      return reply;
    },
  });
  const accounts = useAccountStore();
  accounts.accounts = [accountRecord('a'), accountRecord('b')];
  accounts.currentAccount = accountRecord('a');
  const store = useTimerStore();
  await store.loadTimers('a');
  const tell = (actionType: string, itemId: number) =>
    void store.handleTimerEvent({ actionType, itemId, userId: 1 }, null, accounts, 'a');

  return {
    store,
    service,
    answer: () => answerCreation(),
    tell,
    async show(uuid: string) {
      accounts.currentAccount = accountRecord(uuid);
      await store.loadTimers(uuid);
      void store.loadSyncedTimers(accounts).then((id) => store.activateRunningTimer(id));
      await flushPromises();
    },
  };
}

type Page = Awaited<ReturnType<typeof openPage>>;

/** Fills in the form for a timer on the service, and goes on without its answer. */
async function add({ store }: Page, isKnownHere = true): Promise<void> {
  void prepareNewTimer({
    form: {
      name: 'Typed',
      time: 3600,
      task: { id: NEW, content: 'Its task', 'project-id': 2 },
      description: '',
      autoStart: false,
      syncWithLumivane: true,
    },
    existingTimers: [],
    accountUuid: 'a',
    account: accountRecord('a'),
    followCreation: isKnownHere ? store.followCreation : undefined,
    showAlert: async () => {},
  }).then((plan) => plan && commitNewTimer(store, plan));
  await flushPromises();
}

beforeEach(() => {
  vi.useFakeTimers({ now: START });
  vi.spyOn(console, 'error').mockImplementation(() => {});
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const pass = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000);
const seen = ({ store, service }: Page) => ({
  here: store.timers.map(({ name, time, active }) => [name, time, active]),
  there: [...service.timers.values()].filter(({ running }) => running).map(({ id }) => id),
});

it.each<[string, (page: Page) => unknown, Partial<ReturnType<typeof seen>>]>([
  [
    'runs from the press on',
    () => {},
    {
      here: [
        ['Other', 0, false],
        ['Typed', 3630, true],
      ],
      there: [NEW],
    },
  ],
  [
    'keeps what was typed when a live event is faster',
    ({ tell }) => tell('added', NEW),
    {
      here: [
        ['Other', 0, false],
        ['Typed', 3630, true],
      ],
      there: [NEW],
    },
  ],
  [
    'leaves the one running that was started since, which the service had paused',
    async ({ store, service, tell }) => {
      await store.startTimer('1');
      service.answer({ url: `timers/${NEW}/resume`, method: 'PUT' } as ApiRequest);
      tell('paused', OTHER);
      tell('added', NEW);
    },
    {
      here: [
        ['Other', 20, true],
        ['Typed', 3610, false],
      ],
      there: [OTHER],
    },
  ],
  [
    'is one timer after a look at another account',
    async ({ show, tell }) => {
      tell('added', NEW);
      await show('b');
      await show('a');
    },
    {
      here: [
        ['Other', 0, false],
        ['Typed', 3630, true],
      ],
      there: [NEW],
    },
  ],
])('a timer that the service creates %s', async (_what, then, state) => {
  const page = await openPage();
  await add(page);
  await pass(10);
  await then(page);
  await pass(10);
  page.answer();
  await pass(10);
  page.store.getSelectedTimerSnapshot();
  expect(seen(page)).toEqual(state);
});

it('leaves nothing behind when it is deleted before its first start is answered', async () => {
  const page = await openPage([{ taskId: NEW, name: 'Own' }]);
  const { store, service } = page;
  await store.startTimer('1');
  void store.startTimer('2');
  await flushPromises();
  await store.deleteTimer('2', true);
  page.tell('added', NEW);
  await pass(10);
  page.answer();
  await pass(10);
  expect(seen(page)).toEqual({ here: [['Other', 0, false]], there: [] });
  expect([...service.timers.keys()]).toEqual([OTHER]);
});

it('tells the service what was typed before its first start is answered', async () => {
  const page = await openPage([{ taskId: NEW, name: 'Own' }]);
  void page.store.startTimer('2');
  await flushPromises();
  await page.store.updateTimer('2', { description: 'Typed since' });
  page.tell('added', NEW);
  page.answer();
  await pass(10);
  expect(page.service.timers.get(NEW)?.description).toBe('Typed since');
  expect(page.store.timers[1]).toMatchObject({ description: 'Typed since', active: true });
});

it('takes over what was typed when this window hears of it late', async () => {
  const page = await openPage();
  await add(page, false);
  page.tell('added', NEW);
  await pass(10);
  page.answer();
  await pass(10);
  expect(seen(page).here).toEqual([
    ['Other', 0, false],
    ['Typed', 3620, true],
  ]);
});

it('keeps what was typed also when a live event was faster and another account is shown', async () => {
  const page = await openPage();
  await add(page, false);
  page.tell('added', NEW);
  await pass(10);
  await page.show('b');
  page.answer();
  await pass(10);
  await page.show('a');
  await pass(10);
  expect(seen(page).here).toEqual([
    ['Other', 0, false],
    ['Typed', 3630, true],
  ]);
});
