import type { ApiRequest } from '@common/requests/records';
import type { TimerRecord } from '@common/timers/records';
import { accountRecord, jsonReply } from '@shared/testing/records';
import { vi } from 'vitest';
import { newTimerRecord } from '../timer-record';
import { createPlayedLine } from './played-line';
import { createPlayedService } from './played-service';
import type { Random } from './random';
import { openTimerPage, type TimerPage } from './timer-page';

export type AccountName = 'a' | 'b';

/** What each account begins with. A timer is named after its task's id, which is that of the service's timer, too. */
export const FIRST_TIMERS = {
  a: { synced: [10, 11], local: [12, 13] },
  b: { synced: [20, 21], local: [22, 23] },
} satisfies Record<AccountName, unknown>;

const RECONNECTION_MS = 300;

function timersOf(uuid: AccountName): TimerRecord[] {
  const { synced, local } = FIRST_TIMERS[uuid];
  return [...synced, ...local].map((taskId) => {
    const isSynced = synced.includes(taskId);
    const lumivaneTimerId = isSynced ? taskId : null;
    const fields = { uuid, name: `${taskId}`, taskId, projectId: 2, isSynced, lumivaneTimerId };
    return newTimerRecord(fields, `${uuid}${taskId}`, Date.now());
  });
}

interface PlayedWorldOptions {
  random: Random;
  /** The longest that anything takes to the service, and back. */
  slowestMs: number;
  /** Whether the service lets several timers run at a time. */
  runsMany: boolean;
}

export type PlayedWorld = Awaited<ReturnType<typeof openPlayedWorld>>;

/** Somebody's Timer with two accounts, and the service that both are on. */
export async function openPlayedWorld({ random, slowestMs, runsMany }: PlayedWorldOptions) {
  const documents = new Map(
    [...timersOf('a'), ...timersOf('b')].map((timer) => [timer._id, structuredClone(timer)]),
  );
  let account: AccountName = 'a';
  let page: TimerPage;
  let isAway = false;

  const serviceOf = (uuid: AccountName) =>
    createPlayedService({
      ids: FIRST_TIMERS[uuid].synced,
      runsMany,
      tell(itemId, actionType) {
        const { store, accounts } = page;
        const event = { actionType, itemId, userId: 1 };
        if (isAway) return;
        void line.pass().then(() => store.handleTimerEvent(event, null, accounts, uuid));
      },
    });
  const services = { a: serviceOf('a'), b: serviceOf('b') };
  const serve = (request: ApiRequest) =>
    services[request.url.startsWith('https://b.') ? 'b' : 'a'].answer(request);
  const line = createPlayedLine({ random, slowestMs, serve });

  async function send(request: ApiRequest) {
    const task = /\/tasks\/(\d+)\.json/.exec(request.url)?.[1];
    return task ? jsonReply({ 'todo-item': { content: task } }) : line.send(request);
  }

  /** The live updates are back, which tell nothing of what they have missed. */
  function reconnect(): void {
    const { store, accounts } = page;
    const refresh = () => store.requestSyncedTimersRefresh(accounts, 'websocket connected');
    setTimeout(refresh, RECONNECTION_MS + random(slowestMs));
  }

  async function openPage(): Promise<void> {
    page = await openTimerPage({ documents, account, send });
    await page.load();
  }

  await openPage();
  return {
    line,
    slowestMs,
    reconnect,
    get page() {
      return page;
    },
    get account() {
      return account;
    },
    get service() {
      return services[account];
    },

    changeAccount(): void {
      account = account === 'a' ? 'b' : 'a';
      page.accounts.setCurrentAccount(accountRecord(account), true);
      reconnect();
    },

    /** Time passes at once, and the page hears of nothing that happens meanwhile. */
    passAway(milliseconds: number, meanwhile: () => void): void {
      isAway = true;
      vi.setSystemTime(Date.now() + milliseconds / 2);
      meanwhile();
      vi.setSystemTime(Date.now() + milliseconds / 2);
      isAway = false;
    },

    /** The page hears no more answers, but what it has sent arrives. */
    async restart(): Promise<void> {
      page.close();
      line.letAllArrive();
      const now = Date.now();
      vi.clearAllTimers();
      // That has set the clock back, too.
      vi.setSystemTime(now);
      await openPage();
      reconnect();
    },
  };
}
