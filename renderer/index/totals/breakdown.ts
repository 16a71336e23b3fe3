import { isIdSet, type ServiceId } from '@common/service/ids';
import { addDays } from '@common/time/days';
import {
  DEFAULT_WEEK_STARTS_ON,
  getTotalsRange,
  localDateKey,
  loggedAt,
  type TotalledTimelog,
} from '@common/timers/totals';
import type { BreakdownProject, BreakdownTask, PeriodBreakdown, SummaryBreakdown } from './records';

/** What the service is asked to name beside the time logs. */
export const SUMMARY_INCLUDE = 'projects,tasks';

interface Named {
  id?: ServiceId | null;
  name?: string | null;
}

/** A time log as the service's version-3 reads give it. */
export interface SummaryTimelog extends TotalledTimelog {
  isBillable?: unknown;
  project?: Named | null;
  projectId?: ServiceId | null;
  task?: Named | null;
  taskId?: ServiceId | null;
}

/** Records by id. */
export interface SummaryIncluded {
  projects?: Record<string, { name?: string | null }>;
  tasks?: Record<string, { name?: string | null; content?: string | null }>;
}

const WEEKDAYS = ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat'] as const;

/** Time on a project or a task, while it is being summed. */
interface Node {
  id: string | null;
  name: string | null;
  minutes: number;
  billableMinutes: number;
  tasks: Map<string, Node>;
}

type Nodes = Map<string, Node>;

interface Bucket extends Omit<PeriodBreakdown, 'billingKnown' | 'projects'> {
  projects: Nodes;
}

/** What of a time log counts in every period. */
interface Entry {
  minutes: number;
  billable: boolean | null;
  project: Pick<Node, 'id' | 'name'>;
  task: Pick<Node, 'id' | 'name'>;
}

const emptyBucket = (): Bucket => ({
  totalMinutes: 0,
  billableMinutes: 0,
  nonBillableMinutes: 0,
  unknownBillingMinutes: 0,
  entryCount: 0,
  projects: new Map(),
});

/** Where the time of the week that holds `now` went. Minutes are summed as they come, unrounded. */
export function summarizeBreakdown(
  timelogs: readonly SummaryTimelog[] | null | undefined,
  included: SummaryIncluded,
  now: Date | number,
  weekStartsOn = DEFAULT_WEEK_STARTS_ON,
): SummaryBreakdown {
  const { dayStart, dayEnd, weekStart, weekEnd, todayKey } = getTotalsRange(now, weekStartsOn);
  const days = Array.from({ length: 7 }, (_, index) => {
    const day = addDays(weekStart, index);
    const key = localDateKey(day);
    const label = WEEKDAYS[day.getDay()] ?? '';
    return { key, label, minutes: 0, isToday: key === todayKey, isFuture: day >= dayEnd };
  });
  const dayByKey = new Map(days.map((day) => [day.key, day]));
  const [today, week] = [emptyBucket(), emptyBucket()];

  for (const timelog of timelogs ?? []) {
    const logged = new Date(loggedAt(timelog));
    const entry = entryOf(timelog, included);
    if (!Number.isFinite(entry.minutes) || !(logged >= weekStart && logged < weekEnd)) continue;
    addEntry(week, entry);
    if (logged >= dayStart && logged < dayEnd) addEntry(today, entry);
    const day = dayByKey.get(localDateKey(logged));
    if (day) day.minutes += entry.minutes;
  }
  return { today: periodOf(today), week: periodOf(week), days };
}

function entryOf(timelog: SummaryTimelog, { projects, tasks }: SummaryIncluded): Entry {
  const { minutes, isBillable, project, task } = timelog;
  const projectId = idText(project?.id ?? timelog.projectId);
  const taskId = idText(task?.id ?? timelog.taskId);
  const knownTask = taskId === null ? undefined : tasks?.[taskId];
  return {
    minutes: Number(minutes),
    billable: typeof isBillable === 'boolean' ? isBillable : null,
    project: {
      id: projectId,
      name: (projectId !== null && projects?.[projectId]?.name) || project?.name || null,
    },
    task: { id: taskId, name: knownTask?.name || knownTask?.content || task?.name || null },
  };
}

const idText = (id: unknown): string | null => (isIdSet(id) ? String(id) : null);

function addEntry(bucket: Bucket, { minutes, billable, project, task }: Entry): void {
  bucket.totalMinutes += minutes;
  bucket.entryCount += 1;
  if (billable === null) bucket.unknownBillingMinutes += minutes;
  else if (billable) bucket.billableMinutes += minutes;
  else bucket.nonBillableMinutes += minutes;

  const projectNode = nodeIn(bucket.projects, project);
  projectNode.minutes += minutes;
  if (billable) projectNode.billableMinutes += minutes;
  nodeIn(projectNode.tasks, task).minutes += minutes;
}

function nodeIn(nodes: Nodes, { id, name }: Pick<Node, 'id' | 'name'>): Node {
  const key = id ?? 'none';
  let node = nodes.get(key);
  if (!node) {
    node = { id, name, minutes: 0, billableMinutes: 0, tasks: new Map() };
    nodes.set(key, node);
  }
  node.name ??= name;
  return node;
}

function periodOf({ projects, ...sums }: Bucket): PeriodBreakdown {
  return {
    ...sums,
    billingKnown: sums.billableMinutes + sums.nonBillableMinutes > 0,
    projects: sorted(projects, 'Project', 'No project').map(({ node, row }): BreakdownProject => ({
      ...row,
      billableMinutes: node.billableMinutes,
      tasks: sorted(node.tasks, 'Task', 'No task').map((task) => task.row),
    })),
  };
}

const collator = new Intl.Collator();

/** The most time first. */
function sorted(nodes: Nodes, kind: string, none: string): { node: Node; row: BreakdownTask }[] {
  return [...nodes.values()]
    .map((node) => {
      const { id, name, minutes } = node;
      const label = id === null ? none : (name ?? `${kind} ${id}`);
      return { node, row: { id, minutes, label, named: id === null || name !== null } };
    })
    .sort(
      ({ row: one }, { row: other }) =>
        other.minutes - one.minutes || collator.compare(one.label, other.label),
    );
}
