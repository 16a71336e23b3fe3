import { newProject } from '../world/new-project';
import { newTask } from '../world/new-task';
import { instantOf, localDay } from '../world/local-time';
import type { Installation } from '../world/records';
import type { World } from '../world/world';
import { addMeetingsOfNight, lastClockChange } from './clock-change';
import { mainPersonOf } from './main-person';
import { newTimeLog } from './time-logs';

export type SpecialCase = keyof typeof SPECIAL_CASES;

/** Large data sets that only single tests need; they are added on demand to keep the start quick. */
export const SPECIAL_CASES = {
  /** One more than a page of the project list holds. */
  '501 projects': (_world: World, site: Installation): void => {
    const { id } = mainPersonOf(site);
    const listed = site.projects.where((one) => !one.isPersonal && one.status !== 'archived');
    for (let number = listed.length + 1; number <= 501; number += 1) {
      site.projects.add(newProject(`Branch Office ${number}`, site.ownerCompanyId, [id]));
    }
  },

  /** More open tasks of the main person than one page of the task list holds. */
  '300 assigned tasks': (world: World, site: Installation): void => {
    const main = mainPersonOf(site);
    const project = site.projects.add(newProject('Inventory', site.ownerCompanyId, [main.id]));
    const list = world.tasks.defaultListOf(site, project);
    const assigned = site.tasks.where(
      (task) => task.status === 'new' && task.assigneeIds.includes(main.id),
    );
    for (let number = assigned.length + 1; number <= 300; number += 1) {
      const task = newTask(list, `Count shelf ${number}`, main, world.now());
      site.tasks.add({ ...task, assigneeIds: [main.id] });
    }
  },

  /**
   * Meetings on the last day on which the clocks changed where the main person is; in a zone
   * without such days she moves to Berlin.
   */
  'clock change': (world: World, site: Installation): void => {
    const main = mainPersonOf(site);
    const now = world.now();
    if (!lastClockChange(now, main.timeZone)) main.timeZone = 'Europe/Berlin';
    const change = lastClockChange(now, main.timeZone);
    if (!change) throw new Error(`The clocks of ${main.timeZone} never change`);
    addMeetingsOfNight(site, change);
  },

  /** More time entries on one day, today, than clients read. */
  '2001 time logs': (world: World, site: Installation): void => {
    const main = mainPersonOf(site);
    const today = localDay(world.now(), main.timeZone);
    const start = instantOf(today, '00:00', main.timeZone);
    const task = site.tasks.find(({ name }) => name === 'Plan the week');
    if (!task) throw new Error(`${site.host} has no task to log on`);
    const isToday = (instant: string): boolean => localDay(instant, main.timeZone) === today;
    const logged = site.timeLogs.where(
      (log) => log.userId === main.id && log.timeLogged >= start && isToday(log.timeLogged),
    );
    const log = newTimeLog(site, main, task, { date: today, minutes: 1 });
    for (let count = logged.length; count < 2001; count += 1) site.timeLogs.add(log);
  },
};
