import type { LoggableTask } from '@common/projects/records';
import { isIdSet, isSameId, type ServiceId } from '@common/service/ids';
import {
  timelogsQuery,
  whenLogged,
  type ServiceTimelog,
} from '@common/time-logging/existing-timelogs';
import { getMidnightTs, tsToLocalDateStr } from '@common/time/local-day';
import { isRecord } from '@common/values/is-record';
import type { Timelog, TimelogUpdate } from './records';

const MINUTE_MS = 60_000;
const PAGE_SIZE = 250;

interface NamedReference {
  id?: ServiceId;
  name?: string | null;
  content?: string | null;
}

/** A time log with what the day's list shows of it. */
export interface DayTimelogItem extends ServiceTimelog {
  project?: NamedReference | null;
  task?: NamedReference | null;
  tags?: NamedReference[] | null;
  isBillable?: boolean;
  projectBillingInvoiceId?: ServiceId | null;
  projectBillingInvoice?: { id?: ServiceId } | null;
  createdAt?: string | null;
  updatedAt?: string | null;
}

interface IncludedProject extends NamedReference {
  status?: string | null;
  companyId?: ServiceId | null;
  company?: { id?: ServiceId } | null;
}

type ById<Item> = Record<string, Item | undefined>;

/** Records that the service sends beside the time logs, by their ids. */
export interface IncludedWithTimelogs {
  projects?: ById<IncludedProject>;
  companies?: ById<NamedReference>;
  tasks?: ById<NamedReference & LoggableTask>;
  tags?: ById<NamedReference>;
}

export interface DayTimelogsAnswer {
  timelogs?: DayTimelogItem[];
  included?: IncludedWithTimelogs;
  meta?: { page?: { hasMore?: boolean } };
}

export const dayTimelogsQuery = (
  date: string,
  userId: ServiceId,
  page: number,
): Record<string, string> => ({
  ...timelogsQuery([date], userId, PAGE_SIZE),
  include: 'projects,projects.companies,tasks,tags',
  page: `${page}`,
});

/** The records of several pages; of one that comes again, the later page's. */
export function mergeIncluded(
  before: IncludedWithTimelogs,
  more: IncludedWithTimelogs | undefined,
): IncludedWithTimelogs {
  const merged: Record<string, unknown> = { ...before };
  for (const [type, records] of Object.entries(more ?? {})) {
    const known = merged[type];
    if (isRecord(records)) merged[type] = { ...(isRecord(known) ? known : null), ...records };
  }
  return merged;
}

/** The logs of a day by their start. The service also sends those of the days beside it. */
export function timelogsOn(
  date: string,
  items: readonly DayTimelogItem[],
  included: IncludedWithTimelogs,
): Timelog[] {
  return items
    .flatMap((item) => {
      const when = item.deleted === true || item.deletedAt ? null : whenLogged(item);
      if (when?.date !== date) return [];
      // Without a start it stands at the day's beginning.
      return timelogOf(item, when.startMs ?? getMidnightTs(date), included);
    })
    .sort(byStart);
}

const byStart = (one: Timelog, other: Timelog): number => one.startTime - other.startTime;

/**
 * The logs of a day after somebody has changed or deleted one of them. The names of another project and
 * task come with the service's own list.
 */
export function withTimelogUpdate(
  date: string,
  timelogs: readonly Timelog[],
  update: TimelogUpdate,
): Timelog[] {
  const others = timelogs.filter(({ id }) => !isSameId(id, update.id));
  const before = timelogs.find(({ id }) => isSameId(id, update.id));
  if (!before || update.deleted) return others;
  const { description, minutes, start, isBillable } = update.changes;
  const startTime = start ?? before.startTime;
  if (tsToLocalDateStr(startTime) !== date) return others;
  const duration = (minutes ?? before.minutes) * MINUTE_MS;
  const after: Timelog = {
    ...before,
    description: description ?? before.description,
    minutes: minutes ?? before.minutes,
    isBillable: isBillable ?? before.isBillable,
    startTime,
    endTime: startTime + duration,
    duration,
  };
  return [...others, after].sort(byStart);
}

function timelogOf(
  item: DayTimelogItem,
  startTime: number,
  included: IncludedWithTimelogs,
): Timelog {
  const minutes = Number(item.minutes) || 0;
  const duration = minutes * MINUTE_MS;
  return {
    id: item.id,
    description: item.description ?? '',
    minutes,
    startTime,
    endTime: startTime + duration,
    duration,
    isBillable: item.isBillable === true,
    isInvoiced: isIdSet(item.projectBillingInvoiceId) || isIdSet(item.projectBillingInvoice?.id),
    project: projectOf(item, included),
    task: taskOf(item, included),
    tags: (item.tags ?? []).flatMap((tag) => {
      const { id, name } = recordOf(included.tags, tag.id) ?? tag;
      return isIdSet(id) ? { id, name: name ?? '' } : [];
    }),
    createdAt: item.createdAt ?? null,
    updatedAt: item.updatedAt ?? null,
  };
}

export const recordOf = <Item>(records: ById<Item> | undefined, id: unknown): Item | undefined =>
  isIdSet(id) && records && Object.hasOwn(records, id) ? records[id] : undefined;

export function projectOf(
  item: DayTimelogItem,
  included: IncludedWithTimelogs,
): Timelog['project'] {
  const id = isIdSet(item.projectId) ? item.projectId : item.project?.id;
  if (!isIdSet(id)) return null;
  const project = recordOf(included.projects, id);
  if (!project) return { id, name: item.project?.name ?? '' };
  const companyId = project.company?.id ?? project.companyId;
  const company = recordOf(included.companies, companyId);
  return {
    id,
    name: project.name ?? '',
    status: project.status ?? '',
    company: company && isIdSet(companyId) ? { id: companyId, name: company.name ?? '' } : null,
  };
}

export function taskOf(item: DayTimelogItem, included: IncludedWithTimelogs): Timelog['task'] {
  const id = isIdSet(item.taskId) ? item.taskId : item.task?.id;
  if (!isIdSet(id)) return null;
  const task = recordOf(included.tasks, id) ?? item.task;
  return { id, name: task?.name ?? task?.content ?? '' };
}
