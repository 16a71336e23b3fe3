import type { ServiceId } from '../service/ids';
import { addDays } from '../time/days';
import { tsToLocalDateStr } from '../time/local-day';
import { parseTypedDate } from '../time/typed-date';
import { readTypedDuration } from '../time-logging/typed-duration';
import { foldText } from '../values/fold-text';
import { personDisplayName } from './assignee-names';
import type { AssigneeRef } from './assignees';
import { formatEstimate } from './estimate';
import type { TaskPriority } from './priorities';
import type { TaskTag } from './tags';
import type { TaskDates } from './task-dates';

/** What the popover of a shortcut offers. */
export type TriggerSuggestion =
  | ActionSuggestion
  | PrioritySuggestion
  | DateSuggestion
  | EstimateSuggestion
  | PersonSuggestion
  | TagSuggestion;

export interface ActionSuggestion {
  kind: 'actions';
  id: string;
  /** The shortcut that the action stands for, empty for none. */
  key: string;
  name: string;
}

export interface PrioritySuggestion {
  kind: 'priority';
  id: string;
  key: TaskPriority;
  name: string;
}

export interface DateSuggestion {
  kind: 'dates';
  id: string;
  name: string;
  /** The heading that it stands under. */
  group: string;
  dateType: keyof TaskDates;
  date: string;
}

interface EstimateSuggestion {
  kind: 'estimate';
  id: string;
  name: string;
  minutes: number;
}

export interface PersonSuggestion extends Omit<AssigneeRef, 'id'> {
  kind: 'assignees';
  id: string;
  entityId: ServiceId;
  name: string;
}

export interface TagSuggestion extends Omit<TaskTag, 'id'> {
  kind: 'tags';
  id: string;
  entityId: number;
}

const action = (id: string, key: string, name: string): ActionSuggestion => ({
  kind: 'actions',
  id,
  key,
  name,
});

const ACTIONS = [
  action('assignees', '@', 'Assign this task'),
  action('dates', '[', 'Add dates'),
  action('description', '', 'Add a description'),
  action('estimate', '~', 'Estimate time'),
  action('tags', '#', 'Add tags'),
  action('priority', '!', 'Add priority'),
  action('attachFiles', '', 'Attach files'),
];

/** What "/" and some letters of a name offer. */
export function filterActions(token: string, canAttach: boolean): ActionSuggestion[] {
  const wanted = token.slice(1).toLowerCase();
  return ACTIONS.filter(
    ({ id, name }) => name.toLowerCase().includes(wanted) && (canAttach || id !== 'attachFiles'),
  );
}

const priority = (key: TaskPriority, name: string): PrioritySuggestion => ({
  kind: 'priority',
  id: `priority:${key || 'none'}`,
  key,
  name,
});

const PRIORITY_CHOICES = [
  priority('', 'None'),
  priority('low', 'Low'),
  priority('medium', 'Medium'),
  priority('high', 'High'),
];

/** The priority of a word made of "!" alone. */
export function priorityFromBangs(token: string): TaskPriority | null {
  if (!/^!{1,3}$/.test(token)) return null;
  return PRIORITY_CHOICES[token.length]?.key ?? null;
}

export function filterPriorityChoices(token: string): {
  choices: PrioritySuggestion[];
  /** Position of the one to highlight. */
  highlighted: number;
} {
  const wanted = token.replace(/^!+/, '').toLowerCase();
  const choices = PRIORITY_CHOICES.filter(({ name }) => name.toLowerCase().includes(wanted));
  const meant = priorityFromBangs(token);
  return {
    choices,
    highlighted: Math.max(
      0,
      choices.findIndex(({ key }) => key === meant),
    ),
  };
}

const DATE_PRESETS = [
  { key: 'today', name: 'Today', days: 0 },
  { key: 'tomorrow', name: 'Tomorrow', days: 1 },
  { key: 'nextWeek', name: 'Next week', days: 7 },
];

const DATE_GROUPS = { startDate: 'Start date', dueDate: 'Due date' };

interface DateOptions {
  now?: Date;
  dateTypes?: readonly (keyof TaskDates)[];
  dateFormat?: string;
}

/** The days that "[" and a name or a typed date offer, each for every type of date. */
export function suggestDates(
  token: string,
  { now = new Date(), dateTypes = ['startDate', 'dueDate'], dateFormat }: DateOptions = {},
): DateSuggestion[] {
  const days = daysFor(token.replace(/^\[/, ''), now, dateFormat);
  return dateTypes.flatMap((dateType) =>
    days.map(({ key, name, date }) => ({
      kind: 'dates',
      id: `${dateType}:${key}`,
      name,
      group: DATE_GROUPS[dateType],
      dateType,
      date,
    })),
  );
}

function daysFor(
  text: string,
  now: Date,
  dateFormat?: string,
): { key: string; name: string; date: string }[] {
  if (/^\d/.test(text)) {
    const typed = parseTypedDate(text, dateFormat, now);
    if (!typed) return [];
    const date = tsToLocalDateStr(typed.getTime());
    return [{ key: 'typed', name: date, date }];
  }
  const wanted = text.toLowerCase();
  return DATE_PRESETS.filter(({ name }) => holdsText(name, wanted)).map(({ key, name, days }) => ({
    key,
    name,
    date: tsToLocalDateStr(addDays(now, days).getTime()),
  }));
}

/** A word has no spaces, so "nextweek" also finds "Next week". */
function holdsText(name: string, wanted: string): boolean {
  const text = foldText(name);
  return text.includes(wanted) || text.replace(/\s+/g, '').includes(wanted);
}

/** Minutes of a typed estimate. */
export const parseEstimateText = readTypedDuration;

export function suggestEstimate(token: string): EstimateSuggestion[] {
  const minutes = parseEstimateText(token.slice(1));
  if (minutes <= 0) return [];
  const name = `Estimate ${formatEstimate(minutes)}`;
  return [{ kind: 'estimate', id: `estimate:${minutes}`, name, minutes }];
}

export function personSuggestion(person: AssigneeRef): PersonSuggestion {
  const { type, id } = person;
  const name = personDisplayName(person);
  return { ...person, kind: 'assignees', id: `${type}-${id}`, entityId: id, name };
}

export function tagSuggestion(tag: TaskTag): TagSuggestion {
  return { ...tag, kind: 'tags', id: `tag-${tag.id}`, entityId: tag.id };
}

/**
 * What is left of suggestions while the service searches for a longer word: accepting one of them
 * never takes somebody whom the typed text doesn't name.
 */
export function stillMatching(
  suggestions: readonly TriggerSuggestion[],
  token: string,
): TriggerSuggestion[] {
  const wanted = foldText(token.slice(1));
  return suggestions.filter(({ name }) => holdsText(name, wanted));
}
