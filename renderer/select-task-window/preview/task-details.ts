import type { ServiceId } from '@common/service/ids';
import type { ServiceTask } from '@common/tasks/records';
import { formatClockText } from '@common/time/clock-text';
import { formatDate } from '@common/time/date-text';
import { formatMinutes } from '@common/time/minutes-text';
import { dayTextOf } from '../tasks/task-row';

/** What the service tells of a single task. */
export interface TaskRecord extends ServiceTask {
  progress?: number;
  /** Markdown. */
  description?: string;
  priority?: string;
  status?: string;
  'creator-firstname'?: string;
  'creator-lastname'?: string;
  'responsible-party-ids'?: string;
  /** Joined by commas. */
  'responsible-party-names'?: string;
  tags?: { id: ServiceId; name: string }[];
  'created-on'?: string;
  'last-changed-on'?: string;
}

const NONE = '—';

interface Detail {
  label: string;
  value: string;
}

export function detailsOf(task: TaskRecord): Detail[] {
  const minutes = Number(task['estimated-minutes']);
  const creator = [task['creator-firstname'], task['creator-lastname']].filter(Boolean).join(' ');
  return [
    { label: 'Start date', value: dateText(task['start-date']) },
    { label: 'Due date', value: dateText(task['due-date']) },
    { label: 'Estimated time', value: minutes ? formatMinutes(minutes) : NONE },
    { label: 'Priority', value: task.priority || NONE },
    ...(task.status ? [{ label: 'Status', value: task.status }] : []),
    ...(creator ? [{ label: 'Created by', value: creator }] : []),
  ];
}

export function historyOf(task: TaskRecord): Detail[] {
  return [
    { label: 'Created', value: momentText(task['created-on']) },
    { label: 'Last updated', value: momentText(task['last-changed-on']) },
  ];
}

export function assigneesOf(task: TaskRecord): string[] {
  if (!task['responsible-party-ids']) return [];
  const names = (task['responsible-party-names'] ?? '').split(',');
  return names.map((name) => name.trim()).filter(Boolean);
}

function dateText(date: unknown): string {
  const day = dayTextOf(date);
  return day ? formatDate(new Date(`${day}T00:00`)) : NONE;
}

/** "Jan 5, 2026 3:07 PM", in local time. */
function momentText(moment: string | undefined): string {
  const date = new Date(moment ?? '');
  if (Number.isNaN(date.getTime())) return NONE;
  const clock = formatClockText(date.getHours() * 60 + date.getMinutes());
  return `${formatDate(date)} ${clock.replace(/^0/, '')}`;
}
