import type { SiteReply } from '../../routes';
import { sampleDocument } from '../../storage/sample-documents';
import type { CalendarEvent, FileRecord, Person, Task } from '../../world/records';
import { formFields } from '../document';
import { html, type Markup } from '../html';
import { card } from './parts';
import { fullName } from './people-looks';
import { goBack, isVisible, type Visit } from './visit';

/** Changes that reach the app from outside: [label, what happens]. */
const CHANGES: Record<string, [label: string, change: (visit: Visit, colleague: Person) => void]> =
  {
    task: [
      'A colleague gives you a task',
      ({ world, installation, person }, colleague) => {
        const list = installation.tasklists.find(({ status }) => status === 'active');
        const task = { name: 'Read the minutes', assigneeIds: [person.id] };
        if (list) world.tasks.create(installation, colleague, list, task);
      },
    ],
    comment: [
      'A colleague comments on your task',
      (visit, colleague) => {
        const task = ownTask(visit);
        if (task)
          visit.world.tasks.comment(visit.installation, task, colleague, 'What do you think?');
      },
    ],
    complete: [
      'A colleague completes the task of your timer',
      (visit, colleague) => {
        const task = timedTask(visit);
        if (task) visit.world.tasks.complete(visit.installation, task, colleague);
      },
    ],
    delete: [
      'A colleague deletes that task',
      (visit, colleague) => {
        const task = timedTask(visit);
        if (task) visit.world.tasks.remove(visit.installation, task, colleague);
      },
    ],
    lock: [
      'A colleague locks a file',
      (visit, colleague) => {
        const file = visit.installation.files.find((one) => isFree(one) && seesFile(visit, one));
        if (file) visit.world.files.lock(visit.installation, file, colleague);
      },
    ],
    version: [
      'A colleague uploads a version of the file you edit',
      (visit, colleague) => {
        const { world, installation } = visit;
        const file = editedFile(visit);
        if (!file) return;
        const { bytes } = sampleDocument(file.name, [`Changed by ${fullName(colleague)}`]);
        const content = world.contents.add(bytes);
        world.files.addVersion(installation, file, colleague, { content });
      },
    ],
    takeover: [
      'A colleague takes over its lock',
      (visit, colleague) => {
        const file = editedFile(visit);
        if (file) visit.world.files.lock(visit.installation, file, colleague);
      },
    ],
    reader: [
      'You may no longer change that file',
      (visit) => {
        const file = editedFile(visit);
        if (file) file.canEdit = false;
      },
    ],
    timer: [
      'You start or pause a timer on your phone',
      ({ world, installation, person }) => {
        const timers = installation.timers.where((one) => one.userId === person.id);
        const timer = timers.find(({ running }) => running) ?? timers[0];
        if (timer?.running) world.timers.pause(installation, timer);
        else if (timer) world.timers.resume(installation, timer);
        else world.timers.create(installation, person, { description: 'On the phone' });
      },
    ],
    moved: [
      'A colleague moves your next meeting by half an hour',
      (visit) => {
        const later = (instant: string): string =>
          new Date(Date.parse(instant) + 30 * 60_000).toISOString();
        for (const copy of nextMeeting(visit)) {
          const { start, end } = copy;
          const moved = { start: later(start), end: later(end) };
          visit.world.calendars.editEvent(visit.installation, copy, moved);
        }
      },
    ],
    cancelled: [
      'A colleague cancels that meeting',
      (visit) => {
        for (const copy of nextMeeting(visit)) {
          visit.world.calendars.removeEvent(visit.installation, copy);
        }
      },
    ],
    credits: [
      'The AI credits run out for 10 minutes',
      ({ world, installation }) => {
        const until = new Date(world.now().getTime() + 600_000);
        installation.settings.aiPausedUntil = until.toISOString();
      },
    ],
    session: ['Your session ends', ({ world, person }) => world.signIns.endSessions(person)],
  };

const isFree = (file: FileRecord): boolean =>
  file.status === 'active' && !file.isExternal && file.lockedById === undefined;

const seesFile = (visit: Visit, { projectId }: FileRecord): boolean => isVisible(visit, projectId);

/** The one that the person locked last. */
function editedFile({ installation, person }: Visit): FileRecord | undefined {
  const locked = installation.files.where(({ lockedById }) => lockedById === person.id);
  return locked.toSorted((a, b) => (a.lockedAt ?? '').localeCompare(b.lockedAt ?? '')).at(-1);
}

function ownTask({ installation, person }: Visit): Task | undefined {
  return installation.tasks.find(
    ({ status, assigneeIds }) => status === 'new' && assigneeIds.includes(person.id),
  );
}

/** Of the running timer first. */
function timedTask({ installation, person }: Visit): Task | undefined {
  return installation.timers
    .where(({ userId, taskId }) => userId === person.id && taskId !== undefined)
    .toSorted((a, b) => Number(b.running) - Number(a.running))
    .map(({ taskId }) => installation.tasks.get(taskId))
    .find((task) => task?.status === 'new');
}

/** It stands in the calendar of everybody who is invited. */
function nextMeeting({ world, installation, person }: Visit): CalendarEvent[] {
  const now = world.now().toISOString();
  const next = installation.events
    .where(
      ({ start, status, allDay, attendees }) =>
        start > now &&
        status !== 'deleted' &&
        !allDay &&
        attendees.some(({ userId }) => userId === person.id),
    )
    .toSorted((a, b) => a.start.localeCompare(b.start))[0];
  return installation.events.where(
    ({ start, title }) => start === next?.start && title === next.title,
  );
}

function colleagueOf({ installation, person }: Visit): Person {
  const colleague = installation.people.find(
    ({ id, isClientUser }) => id !== person.id && !isClientUser,
  );
  return colleague ?? person;
}

/** Buttons for what a colleague, or the person on another device, does meanwhile. */
export function outsideChangeCard(): Markup {
  return card(
    'Meanwhile',
    html`<form class="tools inside" method="post" action="/app/changes/outside" data-done="Done">
      ${Object.entries(CHANGES).map(
        ([name, [label]]) =>
          html`<button class="button" name="change" value="${name}">${label}</button>`,
      )}
    </form>`,
  );
}

export function changeFromOutside(visit: Visit): SiteReply {
  const name = formFields(visit.body).get('change') ?? '';
  if (Object.hasOwn(CHANGES, name)) CHANGES[name]?.[1](visit, colleagueOf(visit));
  return goBack(visit);
}
