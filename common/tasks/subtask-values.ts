import { isAnyone, isSameAssignee, type AssigneeRef } from './assignees';
import type { TriggerSuggestion } from './subtask-suggestions';
import type { SubtaskDraft } from './subtasks';
import { MAX_TAGS, type TaskTag } from './tags';
import { orderStartAndDue } from './task-dates';

/** A subtask's people with one more, who may be among them already. */
export function withPerson(
  { assignees }: Pick<SubtaskDraft, 'assignees'>,
  person: AssigneeRef,
): Pick<SubtaskDraft, 'assignees'> {
  const people = assignees.filter((one) => !isAnyone(one));
  const isThere = people.some((one) => isSameAssignee(one, person));
  return { assignees: isThere ? people : [...people, person] };
}

/** A subtask's tags with one more; null when there is no room for it. */
export function withTag(
  { tags }: Pick<SubtaskDraft, 'tags'>,
  tag: TaskTag,
): Pick<SubtaskDraft, 'tags'> | null {
  if (tags.some(({ id }) => id === tag.id)) return { tags };
  return tags.length < MAX_TAGS ? { tags: [...tags, tag] } : null;
}

/** What an accepted suggestion changes of a subtask; null when it can't hold any more of the kind. */
export function valuesOfSuggestion(
  row: SubtaskDraft,
  suggestion: TriggerSuggestion,
): Partial<SubtaskDraft> | null {
  switch (suggestion.kind) {
    case 'actions':
      return {};
    case 'priority':
      return { priority: suggestion.key };
    case 'estimate':
      return { estimatedTime: suggestion.minutes };
    case 'dates':
      return orderStartAndDue(row, suggestion.dateType, suggestion.date);
    case 'assignees': {
      const { kind: _, entityId, name, ...person } = suggestion;
      const named = person.type === 'team' ? { ...person, name } : person;
      return withPerson(row, { ...named, id: entityId });
    }
    case 'tags': {
      const { kind: _, entityId, ...tag } = suggestion;
      return withTag(row, { ...tag, id: entityId });
    }
  }
}

/** A name without the shortcut that ends at the caret, and where the caret stands then. */
export function replaceToken(
  text: string,
  caret: number,
  length: number,
  replacement = '',
): { text: string; caret: number } {
  const before = text.slice(0, caret - length) + replacement;
  const after = text.slice(caret);
  const isBetweenSpaces = !replacement && before.endsWith(' ') && after.startsWith(' ');
  return { text: before + (isBetweenSpaces ? after.slice(1) : after), caret: before.length };
}

/** Where the caret of a name belongs after somebody else has changed a part of it. */
export function caretAfterChange(before: string, after: string, caret: number): number {
  let same = 0;
  while (same < caret && before[same] === after[same]) same += 1;
  return same === caret ? caret : Math.max(same, after.length - (before.length - caret));
}

/** What a line says of its subtask, to be laid over a row that exists: fields it doesn't name stay. */
export function filledValues({
  key: _key,
  status: _status,
  taskId: _taskId,
  error: _error,
  content,
  ...fields
}: SubtaskDraft): Partial<SubtaskDraft> {
  const filled = Object.entries(fields).filter(([, value]) => {
    if (typeof value !== 'object') return Boolean(value);
    return Object.keys(value).length > 0;
  });
  return { content, ...Object.fromEntries(filled) };
}
