import type { Project } from './records';

/** A project in which everything is switched on and allowed. */
export function newProject(
  name: string,
  companyId: number,
  memberIds: number[],
): Omit<Project, 'id'> {
  return {
    name,
    description: '',
    companyId,
    color: '#0e7490',
    status: 'active',
    starredBy: [],
    memberIds,
    isPersonal: false,
    isBillable: companyId !== 1,
    timelogRequiresTask: false,
    notifyTaskAssignee: true,
    directFileUploadsEnabled: true,
    activePages: { time: true, files: true, tasks: true },
    permissions: { addTime: true, addTasks: true, viewMessagesAndFiles: true, addFiles: true },
    metaPermissions: {},
  };
}
