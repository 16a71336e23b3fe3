import type { LoggableProject, LoggableTask } from '@common/projects/records';
import type { ServiceId } from '@common/service/ids';
import type { NamedRecord, ServiceCalendarEvent } from './records';

/* What is read of the service's answer to a question for the events of a calendar. */

/** A record, or only its id. */
export type Reference<Item> = Partial<Item> | ServiceId | null;

interface ServicePerson {
  id?: ServiceId | null;
  firstName?: string | null;
  lastName?: string | null;
  fullName?: string | null;
  email?: string | null;
  avatarUrl?: string | null;
}

interface ServiceAttendee {
  user?: (ServicePerson & { user?: { id?: ServiceId | null } | null }) | null;
  status?: string | null;
  canEdit?: boolean;
}

export interface ServiceEntryTimelog {
  id: ServiceId;
  minutes?: number | string | null;
  isBillable?: boolean;
  description?: string | null;
  timeLogged?: string | null;
  date?: string | null;
  project?: NamedRecord | null;
  task?: NamedRecord | null;
  projectBillingInvoiceId?: ServiceId | null;
}

export interface BlockProject extends LoggableProject, NamedRecord {
  isBillable?: boolean;
  company?: { id?: ServiceId | null; name?: string | null } | null;
}

interface BlockTasklist {
  id?: ServiceId | null;
  isBillable?: boolean | null;
}

export interface BlockTask extends LoggableTask, NamedRecord {
  status?: string | null;
  tasklist?: BlockTasklist | null;
}

export interface ServiceTimeBlock {
  project?: Reference<BlockProject>;
  projectId?: ServiceId | null;
  task?: Reference<BlockTask>;
  taskId?: ServiceId | null;
  timelog?: Reference<ServiceEntryTimelog>;
  timelogId?: ServiceId | null;
}

export interface ServiceEvent extends ServiceCalendarEvent {
  id: ServiceId;
  summary?: string | null;
  title?: string | null;
  description?: string | null;
  allDay?: boolean;
  /** "deleted" for those that were cancelled. */
  status?: string | null;
  type?: string | null;
  calendar?: { id?: ServiceId | null } | null;
  attendees?: ServiceAttendee[] | null;
  organizer?: { user?: { id?: ServiceId | null } | null } | null;
  timelog?: Partial<ServiceEntryTimelog> | null;
  timeblock?: ServiceTimeBlock | null;
}

type ById<Item> = Partial<Record<string, Item>>;

/** Records that the service sends beside the events, by their ids. */
export interface IncludedWithEvents {
  users?: ById<ServicePerson>;
  timelogs?: ById<ServiceEntryTimelog>;
  projects?: ById<BlockProject>;
  projectPermissions?: Record<string, LoggableProject['permissions']>;
  companies?: ById<{ name?: string | null }>;
  tasks?: ById<BlockTask>;
  tasklists?: ById<BlockTasklist>;
}

export interface EventsAnswer {
  events: ServiceEvent[];
  included: IncludedWithEvents;
}
