import { newProject } from '../world/new-project';
import { addDays } from '../world/local-time';
import type { Installation, Person, Priority, Project, Task, Tasklist } from '../world/records';
import { newTask } from '../world/new-task';
import type { Random } from './random';
import { WORK_KINDS, type ProjectPlan, type WorkKindName } from './work-catalogue';

/** None is a site's own: its tabs have that, and mark the project by a dot. */
const COLORS = ['#db2777', '#4d7c0f', '#d97706', '#b4469c', '#5b5bd6', '#c2410c', '#0e7490'];
const PRIORITIES: Priority[] = ['', '', '', 'low', 'medium', 'medium', 'high'];
const ESTIMATES = [0, 0, 30, 60, 90, 120, 180, 240, 480];

export interface SeedDay {
  now: Date;
  /** Today in the zone of the seeded people. */
  today: string;
}

export function addProjects(
  site: Installation,
  plans: readonly ProjectPlan[],
  random: Random,
  day: SeedDay,
): void {
  const staff = site.people.where((person) => !person.isClientUser);
  const companies = site.companies.all();
  for (const [name, kind, company] of plans) {
    const companyId = companies[company]?.id ?? site.ownerCompanyId;
    const clients = site.people.where(
      (person) => person.isClientUser && person.companyId === companyId,
    );
    const members = [...random.some(staff, random.between(4, 7)), ...clients];
    const project = site.projects.add({
      ...newProject(
        name,
        companyId,
        members.map(({ id }) => id),
      ),
      description: WORK_KINDS[kind].description,
      color: random.pick(COLORS),
      starredBy: members.filter(() => random.chance(0.15)).map(({ id }) => id),
    });
    addLists(site, project, kind, random, day);
  }
}

/** Every project gets the lists of its kind of work, each with the tasks that its words make. */
function addLists(
  site: Installation,
  project: Project,
  kind: WorkKindName,
  random: Random,
  day: SeedDay,
): void {
  const members = project.memberIds.flatMap((id) => site.people.get(id) ?? []);
  const tagIds = site.tags.where((tag) => tag.projectId === 0).map(({ id }) => id);
  for (const { name, actions, things } of WORK_KINDS[kind].lists) {
    const list = site.tasklists.add({
      projectId: project.id,
      name,
      isBillable: project.isBillable,
      status: 'active',
    });
    const names = actions.flatMap((action) => things.map((thing) => `${action} ${thing}`));
    for (const taskName of random.some(names, names.length)) {
      site.tasks.add(workTask(list, taskName, { members, tagIds, random, day }));
    }
  }
}

interface TaskPool {
  members: Person[];
  tagIds: number[];
  random: Random;
  day: SeedDay;
}

function workTask(list: Tasklist, name: string, pool: TaskPool): Omit<Task, 'id'> {
  const { members, tagIds, random, day } = pool;
  // Days from today.
  const start = random.between(-30, 20);
  const due = random.chance(0.6) ? start + random.between(0, 10) : undefined;
  // Little stays undone for more than a few days after its date.
  const isCompleted = random.chance(due !== undefined && due < -4 ? 0.95 : 0.3);
  const hoursAgo = random.between(1, 60 * 24);
  const before = (hours: number): Date => new Date(day.now.getTime() - hours * 3_600_000);
  const changedAt = before(random.between(0, hoursAgo)).toISOString();
  return {
    ...newTask(list, name, random.pick(members), before(hoursAgo)),
    updatedAt: changedAt,
    status: isCompleted ? 'completed' : 'new',
    completedAt: isCompleted ? changedAt : undefined,
    progress: isCompleted ? 100 : random.pick([0, 0, 0, 20, 50, 80]),
    priority: random.pick(PRIORITIES),
    startDate: random.chance(0.4) ? addDays(day.today, start) : undefined,
    dueDate: due === undefined ? undefined : addDays(day.today, due),
    estimateMinutes: random.pick(ESTIMATES),
    assigneeIds: random.chance(0.85) ? [random.pick(members).id] : [],
    tagIds: random.chance(0.2) ? [random.pick(tagIds)] : [],
  };
}
