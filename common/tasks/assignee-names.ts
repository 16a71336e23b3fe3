import { isSameId } from '../service/ids';
import { isAnyone, type AssigneeRef } from './assignees';

const fullName = ({ firstName = '', lastName = '' }: AssigneeRef) =>
  `${firstName} ${lastName}`.trim();

/** As the people picker lists them; the user finds their own name by the mark. */
export function assigneeName(one: AssigneeRef, ownId?: unknown): string {
  if (one.type === 'team') return one.name ?? '';
  if (isAnyone(one)) return 'Anyone';
  if (isSameId(one.id, ownId)) return `${fullName(one)} (Me)`;
  return fullName(one) || 'Unknown User';
}

export function assigneeInitials(one: AssigneeRef): string {
  if (one.type === 'user' && isAnyone(one)) return 'A';
  const [first = '', second] =
    one.type === 'team'
      ? (one.name ?? '').trim().split(/\s+/)
      : [one.firstName?.trim() ?? '', one.lastName?.trim() ?? ''];
  const initials = second === undefined ? startOf(first, 2) : startOf(first) + startOf(second);
  return initials.toUpperCase() || '?';
}

/** Whole characters: half of an emoji is no letter. */
const startOf = (text: string, length = 1) => [...text].slice(0, length).join('');

/** As a subtask's row names people; without a name at least the id tells them apart. */
export function personDisplayName(one: AssigneeRef | null | undefined): string {
  if (!one) return '';
  if (one.type === 'team') return one.name || `Team ${one.id}`;
  return fullName(one) || one.name || `User ${one.id}`;
}

export function personInitials(one: AssigneeRef | null | undefined): string {
  const words = personDisplayName(one).trim().split(/\s+/);
  const last = words.length > 1 ? words.at(-1) : '';
  return `${startOf(words[0] ?? '')}${startOf(last ?? '')}`.toUpperCase() || '?';
}
