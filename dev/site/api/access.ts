import type { Person, Project, ProjectPermissions } from '../world/records';

/** People of client companies see only what they were added to; personal lists are their owner's. */
export function canSee(person: Person, project: Project): boolean {
  if (project.memberIds.includes(person.id)) return true;
  return !project.isPersonal && !person.isClientUser;
}

/** What the person may do in a project, the later word on each right counting. */
export function rightsIn(project: Project): ProjectPermissions {
  return { ...project.permissions, ...project.metaPermissions };
}

export function canLogTimeIn(project: Project): boolean {
  return project.status === 'active' && project.activePages.time && rightsIn(project).addTime;
}

export function canAddTasksTo(project: Project): boolean {
  return project.status === 'active' && project.activePages.tasks && rightsIn(project).addTasks;
}
