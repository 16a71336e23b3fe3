import { newProject } from '../world/new-project';
import { newTask } from '../world/new-task';
import { addDays } from '../world/local-time';
import type { Installation, Project, Task, Tasklist } from '../world/records';
import { addCustomField } from './labels';
import { colleagueOf, mainPersonOf } from './main-person';
import type { SeedDay } from './projects';
import { addSubtasks } from './task-details';

const WORKSHOP_STEPS = ['Agree the date', 'Write the agenda', 'Print the hand-outs', 'Buy markers'];

/** Projects and tasks that differ from the others in one way each. Tests find them by name. */
export function addSpecialProjects(site: Installation, day: SeedDay): void {
  const main = mainPersonOf(site);
  const add = (name: string, fields: Partial<Project>, tasks: string[]): Tasklist => {
    const project = site.projects.add({ ...newProject(name, 1, [main.id]), ...fields });
    const list = site.tasklists.add({
      projectId: project.id,
      name: 'General tasks',
      isBillable: project.isBillable,
      status: 'active',
    });
    for (const task of tasks) site.tasks.add(newTask(list, task, main, lastWeek(day)));
    return list;
  };
  const staff = site.people
    .where((person) => !person.isClientUser)
    .slice(0, 5)
    .map(({ id }) => id);
  const rights = { addTime: true, addTasks: true, viewMessagesAndFiles: true, addFiles: true };

  add('Old Brochure 2019', { status: 'archived' }, ['Scan the printed pages']);
  add('Winter Fair Stand', { status: 'completed' }, ['Return the rented tables']);
  add('Podcast Idea', { status: 'inactive' }, ['Ask about recording rooms']);
  add('Social Committee', { activePages: { time: false, files: true, tasks: true } }, [
    'Find a place for the summer party',
  ]);
  const board = add('Board Papers', { metaPermissions: { addTime: false } }, [
    'Collect figures for the board',
  ]);
  addCustomField(site, {
    name: 'Cost centre',
    type: 'text-short',
    required: true,
    projectId: board.projectId,
  });
  add(
    'Shared Inbox',
    { permissions: { ...rights, addTime: false }, metaPermissions: { addTime: true } },
    ['Sort new messages'],
  );
  add('Legal Questions', { permissions: { ...rights, addFiles: false } }, ['Check the new lease']);
  add('Ideas Without a Client', { companyId: 0 }, ['Collect ideas from the workshop']);
  add('Task Time Only', { timelogRequiresTask: true }, ['Keep the time sheet up to date']);

  addTaskCases(site, add('Everyday Work', { starredBy: [main.id], memberIds: staff }, []), day);
  const rooms = add('Room Inspection', {}, []);
  site.tags.add({ name: 'Second floor', color: '#0ca678', projectId: rooms.projectId });
  addRooms(site, rooms, 50, day);
  const annex = site.tasklists.add({ ...withoutId(rooms), name: 'Annex' });
  addRooms(site, annex, 51, day);
}

function addTaskCases(site: Installation, list: Tasklist, day: SeedDay): void {
  const main = mainPersonOf(site);
  const add = (name: string, fields: Partial<Task> = {}): Task =>
    site.tasks.add({
      ...newTask(list, name, main, lastWeek(day)),
      assigneeIds: [main.id],
      ...fields,
    });

  add('Plan the week');
  add('Send the signed contract', { status: 'completed', progress: 100 });
  add('Cancel the old phone line', { status: 'deleted' });
  add('Read the security notice', { canLogTime: false });
  const guest = site.people.find((person) => person.isClientUser);
  const client = site.companies.get(guest?.companyId);
  const workshop = add('Prepare the client workshop', {
    estimateMinutes: 240,
    priority: 'high',
    progress: 40,
    dueDate: addDays(day.today, 1),
    description:
      `Half a day with six people from **${client?.name}**.\n\n` +
      '1. What works well today\n2. What takes too long\n3. Three ideas, sketched and compared\n\n' +
      'The plan and the agenda are in the files below.',
  });
  addSubtasks(site, workshop, WORKSHOP_STEPS, { done: 2, day });
  const colleague = colleagueOf(site);
  const say = (authorId: number, hoursAgo: number, text: string): void => {
    const at = new Date(day.now.getTime() - hoursAgo * 3_600_000).toISOString();
    site.comments.add({ taskId: workshop.id, authorId, at, text });
  };
  say(
    colleague.id,
    26,
    `${guest?.firstName} asked whether they should bring laptops. I said **no**, paper only.`,
  );
  say(main.id, 25, 'Good. I’ve booked the room with the large table.');
  say(colleague.id, 3, 'Can you add ten minutes for questions at the end?');
  add('Answer the auditor', {
    dueDate: addDays(day.today, -3),
    description: 'They need the list of suppliers and the *signed* contracts of last year.',
  });
  add('Confirm the venue', {
    dueDate: addDays(day.today, 2),
    description: 'Ask for a room with daylight, and for [the menu](https://www.partner.example/).',
  });
  const template = add('New client request', {
    priority: 'medium',
    dueDateOffset: 3,
    tagIds: site.tags.where(({ name }) => name === 'Waiting for client').map(({ id }) => id),
    description: 'Answer within **three days**.',
    assigneeIds: [],
  });
  list.defaultTaskId = template.id;
}

function addRooms(site: Installation, list: Tasklist, count: number, day: SeedDay): void {
  const main = mainPersonOf(site);
  for (let room = 1; room <= count; room += 1) {
    site.tasks.add(newTask(list, `Inspect room ${100 + room}`, main, lastWeek(day)));
  }
}

function withoutId({ id: _id, ...fields }: Tasklist): Omit<Tasklist, 'id'> {
  return fields;
}

function lastWeek({ now }: SeedDay): Date {
  return new Date(now.getTime() - 7 * 86_400_000);
}
