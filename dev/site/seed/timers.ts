import type { Installation, Timer } from '../world/records';
import { mainPersonOf } from './main-person';
import type { SeedDay } from './projects';

/** The main person's timers: one running, the others paused. */
export function addTimers(site: Installation, { now }: SeedDay): void {
  const main = mainPersonOf(site);
  const ago = (minutes: number): string => new Date(now.getTime() - minutes * 60_000).toISOString();
  const add = (taskName: string | undefined, fields: Partial<Timer>): void => {
    const task = site.tasks.find(({ name }) => name === taskName);
    const project = site.projects.find(({ name }) => name === 'Everyday Work');
    site.timers.add({
      userId: main.id,
      projectId: project?.id,
      taskId: task?.id,
      description: '',
      tagIds: [],
      running: false,
      lastStartedAt: ago(200),
      duration: 0,
      intervals: [],
      ...fields,
    });
  };
  add('Prepare the client workshop', {
    running: true,
    description: 'Agenda and exercises',
    lastStartedAt: ago(25),
    duration: 1800,
    intervals: [{ from: ago(90), to: ago(60) }, { from: ago(25) }],
  });
  add('Confirm the venue', {
    duration: 900,
    intervals: [{ from: ago(200), to: ago(185) }],
  });
  add('Plan the week', { duration: 600 });
  add(undefined, {
    description: 'Calls without a task',
    duration: 1260,
    intervals: [{ from: ago(160), to: ago(139) }],
  });
  add('Cancel the old phone line', {
    duration: 300,
    intervals: [{ from: ago(130), to: ago(125) }],
  });
}
