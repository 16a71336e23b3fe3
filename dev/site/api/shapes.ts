import type {
  Company,
  Person,
  Project,
  Tag,
  Task,
  Tasklist,
  Team,
  TimeLog,
} from '../world/records';
import { localDay } from '../world/local-time';

/* Records of the newer API. Related records are named twice: by id, and as a link. */

function link(id: number | undefined, type: string): { id: number; type: string } | null {
  return id === undefined ? null : { id, type };
}

export function userShape(person: Person): object {
  return {
    id: person.id,
    firstName: person.firstName,
    lastName: person.lastName,
    fullName: `${person.firstName} ${person.lastName}`,
    email: person.email,
    avatarUrl: person.avatarUrl,
    title: person.jobTitle,
    companyId: person.companyId,
    company: link(person.companyId, 'companies'),
    isAdmin: person.isAdministrator,
    isClientUser: person.isClientUser,
    type: person.userType,
  };
}

export function companyShape(company: Company): object {
  return { ...company };
}

export function teamShape(team: Team): object {
  return {
    id: team.id,
    name: team.name,
    teamLogo: '',
    teamLogoColor: team.color,
    teamLogoIcon: 'people',
    memberCount: team.memberIds.length,
  };
}

export function tagShape(tag: Tag): object {
  return { ...tag, project: link(tag.projectId || undefined, 'projects') };
}

export function projectShape(project: Project, person: Person): object {
  return {
    id: project.id,
    name: project.name,
    description: project.description,
    companyId: project.companyId,
    company: link(project.companyId || undefined, 'companies'),
    color: project.color,
    status: project.status,
    subStatus: project.status === 'active' ? 'current' : project.status,
    isArchived: project.status === 'archived',
    isCompleted: project.status === 'completed',
    isStarred: project.starredBy.includes(person.id),
    isBillable: project.isBillable,
    timelogRequiresTask: project.timelogRequiresTask,
    notifyTaskAssignee: project.notifyTaskAssignee,
    directFileUploadsEnabled: project.directFileUploadsEnabled,
    activePages: project.activePages,
    permissions: project.permissions,
  };
}

export function tasklistShape(list: Tasklist): object {
  return {
    id: list.id,
    name: list.name,
    projectId: list.projectId,
    project: link(list.projectId, 'projects'),
    isBillable: list.isBillable,
    status: list.status,
    defaultTaskId: list.defaultTaskId ?? null,
  };
}

export function taskShape(task: Task): object {
  return {
    id: task.id,
    name: task.name,
    description: task.description,
    status: task.status,
    priority: task.priority || null,
    progress: task.progress,
    startDate: task.startDate ?? null,
    startDateOffset: task.startDateOffset ?? null,
    dueDate: task.dueDate ?? null,
    dueDateOffset: task.dueDateOffset ?? null,
    estimateMinutes: task.estimateMinutes,
    projectId: task.projectId,
    project: link(task.projectId, 'projects'),
    tasklistId: task.tasklistId,
    tasklist: link(task.tasklistId, 'tasklists'),
    parentTaskId: task.parentTaskId ?? 0,
    userPermissions: { canLogTime: task.canLogTime, canComplete: true, canEdit: true },
    assignees: [
      ...task.assigneeIds.map((id) => link(id, 'users')),
      ...task.assigneeTeamIds.map((id) => link(id, 'teams')),
    ],
    tags: task.tagIds.map((id) => link(id, 'tags')),
    createdAt: task.createdAt,
    updatedAt: task.updatedAt,
    completedAt: task.completedAt ?? null,
  };
}

export function timeLogShape(log: TimeLog, zone: string): object {
  return {
    id: log.id,
    userId: log.userId,
    user: link(log.userId, 'users'),
    projectId: log.projectId,
    project: link(log.projectId, 'projects'),
    taskId: log.taskId ?? null,
    task: link(log.taskId, 'tasks'),
    description: log.description,
    minutes: log.minutes,
    timeLogged: log.timeLogged,
    date: `${localDay(log.timeLogged, zone)}T00:00:00Z`,
    hasStartTime: log.hasStartTime,
    isBillable: log.isBillable,
    projectBillingInvoiceId: log.invoiceId ?? null,
    projectBillingInvoice: link(log.invoiceId, 'invoices'),
    tagIds: log.tagIds,
    tags: log.tagIds.map((id) => link(id, 'tags')),
    createdAt: log.createdAt,
    updatedAt: log.updatedAt,
    deleted: log.deletedAt !== undefined,
    deletedAt: log.deletedAt ?? null,
  };
}
