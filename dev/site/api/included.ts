import type { Installation, Person } from '../world/records';
import { rightsIn } from './access';
import { names } from './queries';
import type { ApiRequest } from './routing';
import {
  companyShape,
  projectShape,
  tagShape,
  tasklistShape,
  taskShape,
  teamShape,
  timeLogShape,
  userShape,
} from './shapes';

type Kind = string;

/** "timelogs.projects" asks for the projects of the time logs: the last part tells the kind. */
function kindOf(path: string): Kind {
  if (path.endsWith('projects.permissions')) return 'projectPermissions';
  return path.slice(path.lastIndexOf('.') + 1);
}

/**
 * The related records of an answer, by kind and id. Only kinds that `include` names are sent.
 */
export class IncludedRecords {
  private readonly installation: Installation;
  private readonly person: Person;
  private readonly asked: Set<Kind>;
  private readonly records: Record<Kind, Record<string, object>> = {};

  constructor(request: ApiRequest) {
    this.installation = request.installation;
    this.person = request.person;
    this.asked = new Set(names(request, 'include').map(kindOf));
    for (const kind of this.asked) this.records[kind] = {};
  }

  project(id: number | undefined): this {
    const project = this.installation.projects.get(id);
    if (!project) return this;
    this.put('projects', project.id, projectShape(project, this.person));
    this.put('projectPermissions', project.id, rightsIn(project));
    const company = this.installation.companies.get(project.companyId);
    if (company) this.put('companies', company.id, companyShape(company));
    return this;
  }

  task(id: number | undefined): this {
    const task = this.installation.tasks.get(id);
    if (!task || task.status === 'deleted') return this;
    this.put('tasks', task.id, taskShape(task));
    for (const tagId of task.tagIds) this.tag(tagId);
    return this.tasklist(task.tasklistId).project(task.projectId);
  }

  tasklist(id: number | undefined): this {
    const list = this.installation.tasklists.get(id);
    if (list) this.put('tasklists', list.id, tasklistShape(list));
    return this;
  }

  tag(id: number): this {
    const tag = this.installation.tags.get(id);
    if (tag) this.put('tags', tag.id, tagShape(tag));
    return this;
  }

  user(id: number | undefined): this {
    const person = this.installation.people.get(id);
    if (!person) return this;
    const teams = this.installation.teams.where(({ memberIds }) => memberIds.includes(person.id));
    this.put('users', person.id, {
      ...userShape(person),
      teams: teams.map((team) => ({ id: team.id, type: 'teams' })),
      // Everybody's role is a record of its own, under the person's id.
      jobRoles: [{ id: person.id, type: 'jobroles' }],
    });
    this.put('jobroles', person.id, { id: person.id, name: person.jobTitle });
    for (const team of teams) this.team(team.id);
    const company = this.installation.companies.get(person.companyId);
    if (company) this.put('companies', company.id, companyShape(company));
    return this;
  }

  team(id: number): this {
    const team = this.installation.teams.get(id);
    if (team) this.put('teams', team.id, teamShape(team));
    return this;
  }

  timeLog(id: number | undefined): this {
    const log = this.installation.timeLogs.get(id);
    if (!log || log.deletedAt) return this;
    const owner = this.installation.people.get(log.userId);
    this.put('timelogs', log.id, timeLogShape(log, owner?.timeZone ?? 'Etc/UTC'));
    for (const tagId of log.tagIds) this.tag(tagId);
    return this.project(log.projectId).task(log.taskId);
  }

  put(kind: Kind, id: number | string, record: object): this {
    const kept = this.records[kind];
    if (kept) kept[id] = record;
    return this;
  }

  all(): Record<Kind, Record<string, object>> {
    return this.records;
  }
}
