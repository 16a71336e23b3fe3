import type { ApiReply, ApiRequest } from '@common/requests/records';
import type { ServiceTimer } from '@common/timers/records';
import { jsonReply } from '@shared/testing/records';

interface PlayedServiceOptions {
  /** Of the timers that it begins with. */
  ids: readonly number[];
  /** Else a start pauses the timer that runs. */
  runsMany: boolean;
  /** By its live events. */
  tell: (itemId: number, actionType: string) => void;
}

type SentLog = Record<'hours' | 'minutes', string>;

/** It has the id of its task. */
const newTimer = (id: number): ServiceTimer => ({
  id,
  taskId: id,
  projectId: 2,
  running: false,
  duration: 0,
  intervals: [],
});

/** As it is told: the start of a run that has ended stands only among all of them. */
const told = (timer: ServiceTimer): ServiceTimer =>
  timer.running ? timer : { ...timer, lastStartedAt: null };

/** With those of its run. */
function secondsOf({ running, duration, lastStartedAt }: ServiceTimer): number {
  const run = running ? Date.now() - Date.parse(lastStartedAt ?? '') : 0;
  return duration + Math.round(run / 1000);
}

/** One person's timers and time logs on the service, which answers at once. */
export function createPlayedService({ ids, runsMany, tell }: PlayedServiceOptions) {
  const timers = new Map(ids.map((id) => [id, newTimer(id)]));
  const logs: { taskId: number; minutes: number }[] = [];

  function change(timer: ServiceTimer, running: boolean, duration = secondsOf(timer)): void {
    const from = new Date().toISOString();
    const run = running && {
      lastStartedAt: from,
      intervals: [...(timer.intervals ?? []), { from }],
    };
    Object.assign(timer, { running, duration, ...run });
    tell(Number(timer.id), 'edited');
  }

  function start(timer: ServiceTimer): void {
    for (const other of timers.values()) {
      if (other.running && !runsMany) change(other, false);
    }
    change(timer, true);
  }

  function create(text: string): ApiReply {
    const timer = newTimer(Number(/"taskId":(\d+)/.exec(text)?.[1]));
    timers.set(Number(timer.id), timer);
    start(timer);
    return jsonReply({ timer });
  }

  function log(url: string, text: string): ApiReply {
    const { 'time-entry': entry } = JSON.parse(text) as { 'time-entry': SentLog };
    const taskId = Number(/tasks\/(\d+)/.exec(url)?.[1]);
    logs.push({ taskId, minutes: 60 * Number(entry.hours) + Number(entry.minutes) });
    return jsonReply({ STATUS: 'OK', timeLogId: `${logs.length}` });
  }

  return {
    timers,
    logs,
    secondsOf,
    /** What somebody does elsewhere, who also has one timer run at a time. */
    toggle(timer: ServiceTimer): void {
      for (const other of timers.values())
        if (other.running && other !== timer) change(other, false);
      change(timer, !timer.running);
    },
    giveTime: (timer: ServiceTimer, seconds: number) => change(timer, timer.running, seconds),
    loggedSecondsOf: (name: string) =>
      logs.reduce((sum, { taskId, minutes }) => sum + (`${taskId}` === name ? 60 * minutes : 0), 0),
    answer({ url, method = 'GET', body }: ApiRequest): ApiReply {
      const text = body?.kind === 'json' ? body.text : '';
      if (url.includes('time_entries')) return log(url, text);
      if (!url.includes('timers')) return jsonReply({});
      if (method === 'POST') return create(text);
      const id = Number(/timers\/(\d+)/.exec(url)?.[1]);
      if (!id) return jsonReply({ timers: [...timers.values()].map(told) });
      const timer = timers.get(id);
      if (!timer) return jsonReply(null, 404);
      const seconds = /"seconds":(\d+)/.exec(text)?.[1];
      if (method === 'DELETE') {
        timers.delete(id);
        tell(id, 'deleted');
      } else if (url.includes('resume')) {
        if (!timer.running) start(timer);
      } else if (url.includes('pause')) {
        if (timer.running) change(timer, false);
      } else if (seconds) change(timer, timer.running, Number(seconds));
      return jsonReply({ timer: told(timer) });
    },
  };
}
