import type { Installation, Person, Timer } from './records';
import type { World } from './world';

export class TimerChanges {
  constructor(private readonly world: World) {}

  /** Seconds that a timer has counted, the current run included. */
  secondsOf(timer: Timer): number {
    if (!timer.running) return timer.duration;
    const run = this.world.now().getTime() - Date.parse(timer.lastStartedAt);
    return timer.duration + Math.max(0, Math.round(run / 1000));
  }

  /** The person's timer for a task that hasn't ended yet; there may be only one. */
  timerForTask(installation: Installation, person: Person, taskId: number): Timer | undefined {
    return installation.timers.find(
      (timer) => timer.userId === person.id && timer.taskId === taskId && !timer.endDatetime,
    );
  }

  /** A new timer runs from the start. */
  create(
    installation: Installation,
    person: Person,
    fields: { projectId?: number; taskId?: number; description?: string },
  ): Timer {
    const now = this.world.now().toISOString();
    this.pauseOthers(installation, person);
    const timer = installation.timers.add({
      userId: person.id,
      projectId: fields.projectId,
      taskId: fields.taskId,
      description: fields.description ?? '',
      tagIds: [],
      running: true,
      lastStartedAt: now,
      duration: 0,
      intervals: [{ from: now }],
    });
    this.announce(installation, timer, 'added');
    return timer;
  }

  resume(installation: Installation, timer: Timer): void {
    if (!timer.running) {
      const owner = installation.people.get(timer.userId);
      if (owner) this.pauseOthers(installation, owner);
      const now = this.world.now().toISOString();
      timer.running = true;
      timer.lastStartedAt = now;
      timer.intervals.push({ from: now });
    }
    this.announce(installation, timer, 'resumed');
  }

  pause(installation: Installation, timer: Timer): void {
    if (timer.running) {
      timer.duration = this.secondsOf(timer);
      timer.running = false;
      const run = timer.intervals.at(-1);
      if (run) run.to = this.world.now().toISOString();
    }
    this.announce(installation, timer, 'paused');
  }

  /** `seconds` replaces all time counted so far; a running timer counts on from there. */
  edit(
    installation: Installation,
    timer: Timer,
    fields: { description?: string; tagIds?: number[]; seconds?: number },
  ): void {
    if (fields.description !== undefined) timer.description = fields.description;
    if (fields.tagIds !== undefined) timer.tagIds = fields.tagIds;
    if (fields.seconds !== undefined) {
      timer.duration = fields.seconds;
      if (timer.running) {
        const now = this.world.now().toISOString();
        timer.lastStartedAt = now;
        timer.intervals = [{ from: now }];
      }
    }
    this.announce(installation, timer, 'edited');
  }

  remove(installation: Installation, timer: Timer): void {
    installation.timers.remove(timer.id);
    this.announce(installation, timer, 'deleted');
  }

  private pauseOthers(installation: Installation, person: Person): void {
    if (installation.settings.runningTimers === 'many') return;
    for (const timer of installation.timers.where((one) => one.userId === person.id)) {
      if (timer.running) this.pause(installation, timer);
    }
  }

  private announce(installation: Installation, timer: Timer, actionType: string): void {
    this.world.announce({
      installation,
      itemType: 'usertimer',
      actionType,
      itemId: timer.id,
      userId: timer.userId,
      audienceId: timer.userId,
    });
  }
}
