import type { SiteReply, SiteRoute } from '../routes';
import type { CustomField, Installation, Person, Project, Tag } from '../world/records';
import { IncludedRecords } from './included';
import { cursorPageOf, pageOf } from './paging';
import { holdsSearchTerm, idOf, ids, names, text } from './queries';
import { api, type ApiRequest } from './routing';
import { tagShape } from './shapes';

/** What a task form offers: people and teams, tags, custom fields. */
export const pickerRoutes: SiteRoute[] = [
  api('GET', '/projects/api/v3/assignees/available.json', availableAssignees),
  api('GET', '/projects/api/v3/tags.json', (request) => {
    const projectIds = ids(request, 'projectIds') ?? [0];
    const found = request.installation.tags.where(
      (tag) => projectIds.includes(tag.projectId) && holdsSearchTerm(request, tag.name),
    );
    const isByUse = text(request, 'orderBy') === 'projectdatelastused';
    const { rows, page } = pageOf(request, isByUse ? byLastUse(request, found) : found);
    return { body: { tags: rows.map(tagShape), meta: { page } } };
  }),
  api('GET', '/projects/api/v3/customfields.json', (request) => {
    const projectId = idOf(text(request, 'projectId'));
    const found = request.installation.customFields.where(
      (field) => field.projectId === 0 || field.projectId === projectId,
    );
    const { rows, page } = pageOf(request, found);
    return { body: { customfields: rows.map(customFieldShape), meta: { page } } };
  }),
];

/** The tags that the project's tasks got last come first. */
function byLastUse(request: ApiRequest, tags: Tag[]): Tag[] {
  const projectIds = ids(request, 'projectIds') ?? [];
  const lastUse = new Map<number, string>();
  for (const task of request.installation.tasks.all()) {
    if (!projectIds.includes(task.projectId)) continue;
    for (const id of task.tagIds) {
      if (task.createdAt > (lastUse.get(id) ?? '')) lastUse.set(id, task.createdAt);
    }
  }
  const useOf = ({ id }: Tag): string => lastUse.get(id) ?? '';
  return tags.toSorted((a, b) => useOf(b).localeCompare(useOf(a)));
}

interface Assignee {
  id: number;
  type: 'users' | 'teams';
  name: string;
}

function availableAssignees(request: ApiRequest): SiteReply {
  const { installation } = request;
  const project = projectOfItem(request);
  const people = installation.people
    .where((person) => project !== undefined && isAssignable(installation, person, project))
    .map<Assignee>(({ id, firstName, lastName }) => ({
      id,
      type: 'users',
      name: `${firstName} ${lastName}`,
    }));
  const teams = installation.teams
    .all()
    .map<Assignee>(({ id, name }) => ({ id, type: 'teams', name }));
  const asked = names(request, 'assigneeTypes');
  const found = [...people, ...teams]
    .filter(({ type }) => !asked.length || asked.some((one) => `${one}s` === type))
    .filter(({ name }) => holdsSearchTerm(request, name))
    .sort((a, b) => a.name.localeCompare(b.name));
  const { rows, next } = cursorPageOf(request, found);

  const included = new IncludedRecords(request);
  for (const { id, type } of rows) {
    if (type === 'teams') included.team(id);
    else included.user(id);
  }
  return {
    body: {
      available: rows.map(({ id, type }) => ({ id, type })),
      included: included.all(),
      meta: { nextCursor: next },
    },
  };
}

function projectOfItem(request: ApiRequest): Project | undefined {
  const { projects, tasklists } = request.installation;
  const itemId = text(request, 'itemId');
  return text(request, 'itemType') === 'tasklist'
    ? projects.get(tasklists.get(itemId)?.projectId)
    : projects.get(itemId);
}

/** The site's own people can be given any work; clients only that of their projects. */
function isAssignable(installation: Installation, person: Person, project: Project): boolean {
  return project.memberIds.includes(person.id) || person.companyId === installation.ownerCompanyId;
}

function customFieldShape(field: CustomField): object {
  return {
    id: field.id,
    name: field.name,
    type: field.type,
    required: field.required,
    description: field.description,
    currencyCode: field.currencyCode ?? null,
    options: { choices: field.choices ?? [], decimals: field.decimals ?? 0 },
    deleted: field.deleted,
    entity: 'task',
  };
}
