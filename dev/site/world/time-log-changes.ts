import type { Installation, Person, TimeLog } from './records';
import type { World } from './world';

type NewTimeLog = Omit<TimeLog, 'id' | 'userId' | 'createdAt' | 'updatedAt' | 'deletedAt'>;

export class TimeLogChanges {
  constructor(private readonly world: World) {}

  create(installation: Installation, owner: Person, fields: NewTimeLog): TimeLog {
    const now = this.world.now().toISOString();
    const log = installation.timeLogs.add({
      ...fields,
      userId: owner.id,
      createdAt: now,
      updatedAt: now,
    });
    this.announce(installation, log, 'added');
    return log;
  }

  edit(
    installation: Installation,
    log: TimeLog,
    fields: Partial<Omit<TimeLog, 'id' | 'userId'>>,
  ): void {
    Object.assign(log, fields, { updatedAt: this.world.now().toISOString() });
    this.announce(installation, log, 'edited');
  }

  /** A block or event that was logged with it becomes unlogged again. */
  remove(installation: Installation, log: TimeLog): void {
    log.deletedAt = this.world.now().toISOString();
    for (const event of installation.events.where((one) => one.timeLogId === log.id)) {
      event.timeLogId = undefined;
      event.loggedAt = undefined;
    }
    this.announce(installation, log, 'deleted');
  }

  private announce(installation: Installation, log: TimeLog, actionType: string): void {
    this.world.announce({
      installation,
      itemType: 'time',
      actionType,
      itemId: log.id,
      userId: log.userId,
      audienceId: log.userId,
      extraInfo: { projectId: log.projectId, taskId: log.taskId },
    });
  }
}
