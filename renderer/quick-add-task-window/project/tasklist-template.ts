import { assigneeKey, type AssigneeRef } from '@common/tasks/assignees';
import { priorityOf } from '@common/tasks/priorities';
import { MAX_TAGS, normalizeTag, type TaskTag } from '@common/tasks/tags';
import { orderStartAndDue } from '@common/tasks/task-dates';
import { addDays } from '@common/time/days';
import { tsToLocalDateStr } from '@common/time/local-day';
import type { ServiceId } from '@common/service/ids';
import { isRecord } from '@common/values/is-record';
import { blankTemplateValues, type TemplateValues } from '../form/task-form';

type TemplateField = keyof TemplateValues;

const TEMPLATE_FIELDS = Object.keys(blankTemplateValues()) as TemplateField[];

/** One text for each value that means the same; the order of people and tags doesn't count. */
const NORMAL_FORMS: { [Field in TemplateField]: (value: TemplateValues[Field]) => string } = {
  description: String,
  startDate: String,
  dueDate: String,
  estimatedTime: (minutes) => `${Math.round(minutes)}`,
  priority: String,
  assignees: (people) => people.map(assigneeKey).sort().join(),
  tags: (tags) =>
    tags
      .map(({ id }) => id)
      .sort((a, b) => a - b)
      .join(),
};

function isSame<Field extends TemplateField>(
  field: Field,
  a: TemplateValues,
  b: TemplateValues,
): boolean {
  const normalForm = NORMAL_FORMS[field];
  return normalForm(a[field]) === normalForm(b[field]);
}

/** The fields in which the person has put something else than the last template. */
export function changedTemplateFields(
  form: TemplateValues,
  templateValues: TemplateValues,
): TemplateField[] {
  return TEMPLATE_FIELDS.filter((field) => !isSame(field, form, templateValues));
}

/**
 * Puts a template into the form, over what an earlier one left there and never over what the person
 * chose. Answers what now counts as the template's own.
 */
export function applyTemplate(
  form: TemplateValues,
  templateValues: TemplateValues,
  template: Partial<TemplateValues>,
): TemplateValues {
  const changed = new Set(changedTemplateFields(form, templateValues));
  const untouched = TEMPLATE_FIELDS.filter((field) => !changed.has(field));
  const values = { ...blankTemplateValues(), ...template };
  const chosen = { startDate: form.startDate, dueDate: form.dueDate };
  for (const field of untouched) {
    if (field === 'startDate' || field === 'dueDate') {
      Object.assign(form, orderStartAndDue(form, field, values[field]));
    } else {
      Object.assign(form, { [field]: values[field] });
    }
  }
  // A date of the template may have moved one that the person chose, which stands.
  for (const field of ['startDate', 'dueDate'] as const) {
    if (changed.has(field)) Object.assign(form, orderStartAndDue(form, field, chosen[field]));
  }
  // Read back, since one date may have moved the other.
  const own = untouched.map((field) => [field, form[field]]);
  return { ...templateValues, ...(Object.fromEntries(own) as Partial<TemplateValues>) };
}

type Included = Record<string, Record<string, unknown> | undefined>;

/** What is read of the service's answer for a list's template task. */
export interface TemplateTaskAnswer {
  task?: {
    assignees?: { id: ServiceId; type: string }[] | null;
    priority?: string | null;
    startDate?: string | null;
    startDateOffset?: number | null;
    dueDate?: string | null;
    dueDateOffset?: number | null;
    estimateMinutes?: number | null;
    description?: string | null;
    tags?: { id: ServiceId }[] | null;
  };
  included?: { users?: Included; teams?: Included; tags?: Included };
}

/** The template's own dates are of long ago: what counts is how many days after today they lie. */
export function readTemplate(
  { task, included }: TemplateTaskAnswer,
  today = new Date(),
): Partial<TemplateValues> {
  if (!task) return {};
  const dayAfter = (date: unknown, offset: unknown) =>
    date && typeof offset === 'number' && offset >= 0
      ? tsToLocalDateStr(addDays(today, offset).getTime())
      : '';
  const found: Partial<TemplateValues> = {
    assignees: (task.assignees ?? []).map((one) => assigneeOf(one, included)),
    priority: priorityOf(task.priority),
    startDate: dayAfter(task.startDate, task.startDateOffset),
    dueDate: dayAfter(task.dueDate, task.dueDateOffset),
    estimatedTime: Number(task.estimateMinutes) || 0,
    description: task.description ?? '',
    tags: tagsOf(task.tags ?? [], included?.tags),
  };
  return found;
}

function assigneeOf(
  { id, type }: { id: ServiceId; type: string },
  included: TemplateTaskAnswer['included'],
): AssigneeRef {
  const isTeam = type === 'teams';
  const known = (isTeam ? included?.teams : included?.users)?.[id];
  return { ...known, type: isTeam ? 'team' : 'user', id };
}

function tagsOf(refs: readonly { id: ServiceId }[], included: Included = {}): TaskTag[] {
  const tags = new Map<number, TaskTag>();
  for (const ref of refs) {
    const known = isRecord(ref) ? included[ref.id] : undefined;
    const tag = normalizeTag({ ...known, id: ref.id });
    if (tag) tags.set(tag.id, tag);
  }
  return [...tags.values()].slice(0, MAX_TAGS);
}
