import { localDay, withOffset } from '../world/local-time';
import { newEvent } from '../world/new-event';
import type { Installation } from '../world/records';
import { mainPersonOf } from './main-person';
import { addMeeting, calendarOf } from './meetings';

const HOUR_MS = 3_600_000;
const HOURS_A_YEAR = 366 * 24;

/** The first instant of the new time, within the last year. */
export function lastClockChange(now: Date, zone: string): Date | undefined {
  const hour = Math.floor(now.getTime() / HOUR_MS) * HOUR_MS;
  const offsetAt = (at: number): string => withOffset(new Date(at).toISOString(), zone).slice(19);
  for (let back = 0; back < HOURS_A_YEAR; back += 1) {
    const at = hour - back * HOUR_MS;
    if (offsetAt(at) !== offsetAt(at - HOUR_MS)) return new Date(at);
  }
  return undefined;
}

/** Work across the change, and meetings that were planned where the clocks stayed as they were. */
export function addMeetingsOfNight(site: Installation, change: Date): void {
  const main = mainPersonOf(site);
  const { timeZone } = main;
  const date = localDay(change, timeZone);
  const around = (hoursBefore: number, hoursAfter: number) => ({
    start: new Date(change.getTime() - hoursBefore * HOUR_MS).toISOString(),
    end: new Date(change.getTime() + hoursAfter * HOUR_MS).toISOString(),
    timeZone,
  });
  const work = calendarOf(site, main, 'google');
  const blocks = calendarOf(site, main, 'blocked_time');
  const task = site.tasks.find(({ name }) => name === 'Plan the week');
  if (work) site.events.add(newEvent(work, { ...around(1, 1), title: 'Move to the new server' }));
  if (blocks && task) {
    const planned = { projectId: task.projectId, taskId: task.id };
    site.events.add(newEvent(blocks, { ...around(0, 2), ...planned }));
  }
  addMeeting(site, date, { title: 'Is everything running?', time: '09:00', minutes: 30 });
  addMeeting(site, date, {
    title: 'Report to the Tokyo studio',
    time: '19:00',
    minutes: 30,
    timeZone: 'Asia/Tokyo',
  });
}
