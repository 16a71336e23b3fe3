import type { Content } from './contents';
import type { Table } from './table';

/*
 * The state of the service, as it is stored. Every record belongs to one installation; ids are
 * unique within an installation only, and the same ids exist on several. Instants are ISO texts in
 * UTC, days are "YYYY-MM-DD".
 */

/** A site: one company's own address with everything that it stores. */
export interface Installation {
  id: number;
  /** "acme.lumivane.example" */
  host: string;
  companyName: string;
  code: string;
  region: 'us-east-1' | 'eu-west-1';
  logoUrl: string;
  color: string;
  /** Address of the live-update socket's server. */
  notificationServer: string;
  ownerCompanyId: number;
  settings: InstallationSettings;

  people: Table<Person>;
  companies: Table<Company>;
  teams: Table<Team>;
  projects: Table<Project>;
  tasklists: Table<Tasklist>;
  tasks: Table<Task>;
  comments: Table<Comment>;
  tags: Table<Tag>;
  customFields: Table<CustomField>;
  timers: Table<Timer>;
  timeLogs: Table<TimeLog>;
  calendars: Table<Calendar>;
  events: Table<CalendarEvent>;
  daysOff: Table<DayOff>;
  approvals: Table<Approval>;
  files: Table<FileRecord>;
  notebooks: Table<Notebook>;
  feedback: Table<Feedback>;
  inlineImages: Table<InlineImage>;
  /** When people last opened their inbox and their notifications. */
  readTimes: Record<string, string>;
}

export interface InstallationSettings {
  canUploadFilesDirectly: boolean;
  trackingEnabled: boolean;
  aiEnabled: boolean;
  commentAssistantEnabled: boolean;
  /** Whom the restriction of client users applies to; undefined = the feature isn't listed. */
  clientUsersScope?: '' | 'ownercompany' | 'nobody';
  /** How many timers of one person may run at once. */
  runningTimers: 'one' | 'many';
  /** Seconds until the events answer shows the log of a Google or Outlook event. */
  eventLogDelaySeconds: number;
  storageLeftBytes: number;
  /** The AI answers nobody before this instant: the credits are used up. */
  aiPausedUntil?: string;
  /** How a deleted time entry answers when it is read by its id. */
  deletedTimeLogAnswer: 'marked' | 404 | 410;
  /** "other": lists of look-ups by id come as records keyed by id, and the files' records as lists. */
  listForm: 'usual' | 'other';
}

export interface Person {
  id: number;
  installationId: number;
  firstName: string;
  lastName: string;
  /** One human has the same address on every site. */
  email: string;
  avatarUrl: string;
  jobTitle: string;
  companyId: number;
  userType: 'account' | 'collaborator' | 'contact';
  isAdministrator: boolean;
  isSiteOwner: boolean;
  isClientUser: boolean;
  dateFormat: string;
  timeFormat: string;
  timeZone: string;
}

export interface Company {
  id: number;
  name: string;
  logoUrl: string;
}

export interface Team {
  id: number;
  name: string;
  color: string;
  memberIds: number[];
}

export interface Project {
  id: number;
  name: string;
  description: string;
  companyId: number;
  color: string;
  status: 'active' | 'completed' | 'archived' | 'inactive';
  /** People who starred it. */
  starredBy: number[];
  /** People who were added to it; the others of the owner's company see it all the same. */
  memberIds: number[];
  /** Holds one person's own tasks; nobody finds it among the projects. */
  isPersonal: boolean;
  isBillable: boolean;
  timelogRequiresTask: boolean;
  notifyTaskAssignee: boolean;
  directFileUploadsEnabled: boolean;
  activePages: { time: boolean; files: boolean; tasks: boolean };
  permissions: ProjectPermissions;
  /** What `meta.permissions` says where it differs from the project's own permissions. */
  metaPermissions: Partial<ProjectPermissions>;
}

export interface ProjectPermissions {
  addTime: boolean;
  addTasks: boolean;
  viewMessagesAndFiles: boolean;
  addFiles: boolean;
}

export interface Tasklist {
  id: number;
  projectId: number;
  name: string;
  isBillable: boolean;
  status: 'active' | 'completed';
  /** The task that new tasks of this list take their values from. */
  defaultTaskId?: number;
}

export type Priority = '' | 'low' | 'medium' | 'high';

export interface Task {
  id: number;
  projectId: number;
  tasklistId: number;
  parentTaskId?: number;
  name: string;
  description: string;
  status: 'new' | 'completed' | 'deleted';
  priority: Priority;
  progress: number;
  startDate?: string;
  dueDate?: string;
  estimateMinutes: number;
  canLogTime: boolean;
  assigneeIds: number[];
  assigneeTeamIds: number[];
  tagIds: number[];
  customFields: { customFieldId: number; value: unknown }[];
  attachmentIds: number[];
  createdById: number;
  createdAt: string;
  updatedAt: string;
  completedAt?: string;
  /** Days from the day of creation, for template tasks. */
  startDateOffset?: number;
  dueDateOffset?: number;
}

export interface Comment {
  id: number;
  taskId: number;
  authorId: number;
  at: string;
  text: string;
}

export interface Tag {
  id: number;
  name: string;
  color: string;
  /** 0 = the whole site. */
  projectId: number;
}

export interface CustomField {
  id: number;
  name: string;
  type: string;
  projectId: number;
  required: boolean;
  description: string;
  currencyCode?: string;
  choices?: { value: string; color: string }[];
  decimals?: number;
  deleted: boolean;
}

export interface Timer {
  id: number;
  userId: number;
  projectId?: number;
  taskId?: number;
  description: string;
  tagIds: number[];
  running: boolean;
  /** Start of the current run, or of the last one. */
  lastStartedAt: string;
  /** Seconds of the finished runs. */
  duration: number;
  intervals: { from: string; to?: string }[];
  endDatetime?: string;
}

export interface TimeLog {
  id: number;
  userId: number;
  projectId: number;
  taskId?: number;
  description: string;
  minutes: number;
  /** Start of the work; for an entry without a start, the beginning of its day. */
  timeLogged: string;
  hasStartTime: boolean;
  isBillable: boolean;
  invoiceId?: number;
  tagIds: number[];
  createdAt: string;
  updatedAt: string;
  deletedAt?: string;
}

export type CalendarType = 'google' | 'outlook' | 'blocked_time';

export interface Calendar {
  id: number;
  userId: number;
  type: CalendarType;
  name: string;
  /** What requests and answers call it by; its number when left out. */
  address?: string;
}

export interface CalendarEvent {
  id: number;
  calendarId: number;
  title: string;
  description: string;
  /** Instants; of an all-day event midnight UTC of its first day and of the day after its last. */
  start: string;
  end: string;
  timeZone: string;
  allDay: boolean;
  status: 'confirmed' | 'tentative' | 'deleted';
  type: 'default' | 'ai' | 'outOfOffice';
  /** Series that it is one occurrence of. */
  recurringEventId?: string;
  location: string;
  videoCallLink: string;
  organizerId: number;
  attendees: { userId: number; status: '' | 'accepted' | 'declined' | 'tentative' }[];
  /** Work that a time block is set aside for. */
  projectId?: number;
  taskId?: number;
  timeLogId?: number;
  /** When the log was made: calendars of other makers show it later. */
  loggedAt?: string;
}

/** Public holidays and people's absences. */
export interface DayOff {
  id: number;
  kind: 'publicHolidays' | 'unavailableTimes';
  /** Undefined = everybody. */
  userId?: number;
  startDate: string;
  endDate: string;
  minutesADay: number;
  typeName: string;
  description: string;
  deleted: boolean;
}

interface Approval {
  id: number;
  userId: number;
  date: string;
  status: 'submitted' | 'approved' | 'rejected';
}

export interface FileRecord {
  id: number;
  projectId: number;
  name: string;
  contentType: string;
  description: string;
  categoryId: number;
  status: 'active' | 'deleted';
  /** Oldest first; the last one is the newest. */
  versions: FileVersion[];
  lockedById?: number;
  lockedAt?: string;
  /** Kept by another service: there is nothing to download. */
  isExternal: boolean;
  /** Value of the virus header, when the scanner found something. */
  virusFound?: string;
  canEdit?: boolean;
  updatedAt: string;
}

export interface FileVersion {
  number: number;
  size: number;
  uploadedById: number;
  uploadedAt: string;
  description: string;
  /** Name of its bytes among the site's contents; left out for large made-up files. */
  content?: string;
}

/** Bytes that were announced for upload, or have arrived, and belong to no record yet. */
export interface PendingFile {
  ref: string;
  installationId: number;
  userId: number;
  name: string;
  announcedSize: number;
  content?: Content;
  contentType?: string;
}

/** A picture inside a text. */
interface InlineImage {
  id: number;
  content: Content;
  contentType: string;
}

export interface Notebook {
  id: number;
  projectId: number;
  name: string;
  description: string;
  content: string;
  version: number;
}

interface Feedback {
  id: number;
  userId: number;
  receivedAt: string;
  fields: Record<string, unknown>;
  attachments: { name: string; size: number }[];
}

export interface Session {
  /** Value of the session cookie. */
  token: string;
  /** The cookie counts on this host only. */
  host: string;
  installationId: number;
  personId: number;
  expiresAt: string;
}

/** A code or token of a sign-in. Codes count once; tokens until they expire. */
export interface SignInCode {
  code: string;
  kind: 'tokenauth' | 'authorization' | 'access-token' | 'socket';
  installationId: number;
  personId: number;
  expiresAt: string;
  /** Of the browser road: what the exchange has to match. */
  clientId?: string;
  redirectUri?: string;
  codeChallenge?: string;
}

/** Tells listeners what happened, in the words of the live-update socket. */
export interface WorldChange {
  installation: Installation;
  itemType: 'usertimer' | 'task' | 'comment' | 'time' | 'calendarevent' | 'calendar' | 'file';
  actionType: string;
  itemId: number;
  /** Who made the change. */
  userId: number;
  /** Whom it concerns: timers, entries and events are told to their owner. Undefined = everybody. */
  audienceId?: number;
  extraInfo?: Record<string, unknown>;
}
