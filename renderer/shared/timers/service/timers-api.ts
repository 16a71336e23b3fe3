import type { AccountRecord } from '@common/accounts/records';
import type { ApiResult } from '@common/requests/records';
import { pathSegment, type ServiceId } from '@common/service/ids';
import type { ServiceTimer } from '@common/timers/records';
import { apiClient } from '@shared/api/api-client';
import { ownWrites } from './own-writes';
import { byOwnClock, clockDifference } from './service-clock';

const MINE = '/projects/api/v3/me/timers';

type Client = Pick<typeof apiClient, 'get' | 'post' | 'put' | 'delete'>;

interface NewServiceTimer {
  projectId: ServiceId | null;
  taskId?: ServiceId | null;
  description?: string;
}

interface ServiceTimerChange {
  description?: string;
  tags?: unknown;
  seconds?: number;
}

type TimerAnswer = { timer?: ServiceTimer } | null;

interface TimersAnswer {
  timers?: ServiceTimer[];
  meta?: { page?: { hasMore?: boolean } } | null;
}

/** The service's timers of one account; the page's current one unless it is pinned to another. */
export class TimersApi {
  constructor(private readonly client: Client = apiClient) {}

  forAccount(account: AccountRecord): TimersApi {
    return new TimersApi(apiClient.forAccount(account));
  }

  /** All of them: whoever has many gets them page by page. */
  getTimers(): Promise<ServiceTimer[]> {
    return reporting('Error fetching timers:', async () => {
      const timers = new Map<string, ServiceTimer>();
      for (let page = 1, hasMore = true; hasMore; page += 1) {
        const { answer, difference } = await clocked(
          this.client.get<TimersAnswer>(`${MINE}.json`, page > 1 ? { page } : undefined),
        );
        const { timers: found, meta } = answer.response ?? {};
        if (!Array.isArray(found)) throw new Error('Lumivane did not return a timers list');
        const { size } = timers;
        for (const timer of found) timers.set(String(timer.id), asTold(timer, difference));
        // Nobody would reach the end of a list that says the same again and again.
        hasMore = timers.size > size && meta?.page?.hasMore === true;
      }
      return [...timers.values()];
    });
  }

  createTimer(fields: NewServiceTimer): Promise<{ id: ServiceId; timer?: ServiceTimer }> {
    return reporting('Error creating timer:', () => this.#create(fields));
  }

  startTimer(fields: NewServiceTimer): Promise<ServiceTimer | undefined> {
    return reporting('Error starting timer:', async () => (await this.#create(fields)).timer);
  }

  resumeTimer(id: ServiceId): Promise<ServiceTimer | undefined> {
    return this.#put('Error resuming timer:', id, '/resume', {});
  }

  pauseTimer(id: ServiceId): Promise<ServiceTimer | undefined> {
    return this.#put('Error pausing timer:', id, '/pause', {});
  }

  stopTimer(id: ServiceId): Promise<ServiceTimer | undefined> {
    return this.pauseTimer(id);
  }

  getTimer(id: ServiceId): Promise<ServiceTimer | undefined> {
    return reporting('Error fetching timer:', async () => {
      const path = `/projects/api/v3/timers/${pathSegment(id)}.json`;
      return (await timerOf(this.client.get<TimerAnswer>(path))).timer;
    });
  }

  updateTimer(id: ServiceId, change: ServiceTimerChange): Promise<ServiceTimer | undefined> {
    const given = Object.entries(change).filter(([, value]) => value !== undefined);
    const timer = Object.fromEntries(given);
    return this.#put('Error updating timer:', id, '', { timer });
  }

  async deleteTimer(id: ServiceId): Promise<void> {
    await reporting('Error deleting timer:', () =>
      ownWrites.during(id, this.client.delete(`${MINE}/${pathSegment(id)}.json`)),
    );
  }

  getRunningTimer(): Promise<ServiceTimer | null> {
    return reporting('Error getting running timer:', async () => {
      const timers = await this.getTimers();
      return timers.find(({ endDatetime }) => !endDatetime) ?? null;
    });
  }

  async #create({ projectId, taskId, description }: NewServiceTimer) {
    if (!projectId) throw new Error('projectId is required to create a timer');
    const timer = { projectId, ...(taskId && { taskId }), ...(description && { description }) };
    const created = await timerOf(this.client.post<TimerAnswer>(`${MINE}.json`, { timer }));
    return { id: created.timer?.id ?? created.id, timer: created.timer };
  }

  #put(
    failure: string,
    id: ServiceId,
    what: string,
    body: object,
  ): Promise<ServiceTimer | undefined> {
    return reporting(failure, async () => {
      const path = `${MINE}/${pathSegment(id)}${what}.json`;
      const call = this.client.put<TimerAnswer>(path, { ...body });
      return (await timerOf(ownWrites.during(id, call))).timer;
    });
  }
}

export const timersApi = new TimersApi();

async function clocked<Answer>(call: Promise<ApiResult<Answer>>) {
  const askedAt = Date.now();
  const answer = await call;
  return { answer, difference: clockDifference(answer.xhr, askedAt, Date.now()) };
}

async function timerOf(call: Promise<ApiResult<TimerAnswer>>) {
  const { answer, difference } = await clocked(call);
  const timer = answer.response?.timer;
  return { id: answer.id, timer: timer && asTold(timer, difference) };
}

/** Once a timer rests, the start of its last run may stand only among all of them. */
function asTold(timer: ServiceTimer, difference: number): ServiceTimer {
  const { running, lastStartedAt, intervals } = timer;
  const isMissing = !running && !lastStartedAt;
  const known = isMissing ? { ...timer, lastStartedAt: intervals?.at(-1)?.from } : timer;
  return byOwnClock(known, difference);
}

async function reporting<Answer>(failure: string, call: () => Promise<Answer>): Promise<Answer> {
  try {
    return await call();
  } catch (error) {
    console.error(failure, error);
    throw error;
  }
}
