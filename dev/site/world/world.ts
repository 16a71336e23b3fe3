import type { Contents } from './contents';
import type { Installation, PendingFile, Person, WorldChange } from './records';
import { CalendarChanges } from './calendar-changes';
import { FileChanges } from './file-changes';
import { SignIns } from './sign-ins';
import { Table } from './table';
import { TaskChanges } from './task-changes';
import { TimeLogChanges } from './time-log-changes';
import { TimerChanges } from './timer-changes';

/**
 * Everything that the service knows, in one place. Reading goes through the tables of an
 * installation; writing goes through the operations here, which keep the records consistent and
 * tell the listeners.
 */
export class World {
  installations: Installation[] = [];
  readonly signIns = new SignIns(this);
  readonly tasks = new TaskChanges(this);
  readonly timers = new TimerChanges(this);
  readonly timeLogs = new TimeLogChanges(this);
  readonly calendars = new CalendarChanges(this);
  readonly files = new FileChanges(this);
  /** Announced and uploaded bytes by their reference. */
  readonly pendingFiles = new Map<string, PendingFile>();
  /** How far the service's clock is ahead of this computer's. */
  clockOffsetMs = 0;
  /** Version of the desktop app that the update feed has come to; the last one when left out. */
  newestRelease?: string;

  private readonly listeners = new Set<(change: WorldChange) => void>();

  constructor(
    private readonly seed: (now: Date, contents: Contents) => Installation[],
    readonly contents: Contents,
  ) {
    this.reset();
  }

  /**
   * Back to the first day: seeded records, nobody signed in, the right time. Ids of later records
   * go on, since an app that ran before may still hold the old ones.
   */
  reset(): void {
    const earlier = this.installations;
    this.clockOffsetMs = 0;
    this.newestRelease = undefined;
    this.signIns.clear();
    this.pendingFiles.clear();
    this.installations = this.seed(this.now(), this.contents);
    for (const site of this.installations) goOnAfter(site, earlier);
  }

  /** The service's time, which every stored instant and the `date` header come from. */
  now(): Date {
    return new Date(Date.now() + this.clockOffsetMs);
  }

  installationAt(host: string): Installation | undefined {
    return this.installations.find((installation) => installation.host === host);
  }

  installationOf(person: Pick<Person, 'installationId'>): Installation {
    const found = this.installations.find(({ id }) => id === person.installationId);
    if (!found) throw new Error(`No installation ${person.installationId}`);
    return found;
  }

  /** The person that a session or a sign-in code names. */
  personOf(owner: { installationId: number; personId: number }): Person | undefined {
    return this.installationOf(owner).people.get(owner.personId);
  }

  /** One human's accounts on all sites. */
  peopleWithEmail(email: string): Person[] {
    const wanted = email.trim().toLowerCase();
    return this.installations.flatMap(({ people }) =>
      people.where((person) => person.email === wanted),
    );
  }

  /** Tells of every change once it is stored. Returns the way to stop listening. */
  onChange(listener: (change: WorldChange) => void): () => void {
    this.listeners.add(listener);
    return () => this.listeners.delete(listener);
  }

  announce(change: WorldChange): void {
    for (const listener of this.listeners) listener(change);
  }
}

function goOnAfter(site: Installation, earlier: readonly Installation[]): void {
  const before = new Map(Object.entries(earlier.find(({ id }) => id === site.id) ?? {}));
  for (const [name, table] of Object.entries(site)) {
    const old: unknown = before.get(name);
    if (table instanceof Table && old instanceof Table) table.goOnAfter(old);
  }
}
