import type { ServiceId } from '../service/ids';

/** What decides whether a project takes time. Missing fields never block. */
export interface LoggableProject {
  status?: string | null;
  activePages?: { time?: boolean } | null;
  permissions?: { addTime?: boolean } | null;
}

/** What decides, beside its project, whether a task takes time. */
export interface LoggableTask {
  userPermissions?: { canLogTime?: boolean } | null;
  canLogTime?: boolean;
}

/** A project as "projects.json" gives it, with every field that the service sent. */
export interface ServiceProject extends LoggableProject {
  id: ServiceId;
  name: string;
  isStarred?: boolean;
  companyId?: ServiceId | null;
  isBillable?: boolean;
  timelogRequiresTask?: boolean;
}

/** A project as the pickers list it. */
export interface PickerProject extends ServiceProject {
  company: { name: string } | null;
}
