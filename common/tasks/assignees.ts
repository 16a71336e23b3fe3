import type { ServiceId } from '../service/ids';

/** Who a task is given to. What shows a person or a team travels along where it is known. */
export interface AssigneeRef {
  type: 'user' | 'team';
  id: ServiceId;
  firstName?: string;
  lastName?: string;
  avatarUrl?: string;
  /** Of a team. */
  name?: string;
  teamLogoColor?: string;
}

/** Stands for no one in particular. */
export const ANYONE: AssigneeRef = { type: 'user', id: 0 };

export const isAnyone = ({ id }: AssigneeRef): boolean => `${id}` === '0';

/** One text for each assignee: a person and a team can have the same id. */
export const assigneeKey = ({ type, id }: AssigneeRef): string => `${type}:${id}`;

export const isSameAssignee = (a: AssigneeRef, b: AssigneeRef): boolean =>
  assigneeKey(a) === assigneeKey(b);

/** Without the last of them, the task is for anyone. */
export function withoutAssignee(chosen: readonly AssigneeRef[], one: AssigneeRef): AssigneeRef[] {
  const others = chosen.filter((other) => !isAnyone(other) && !isSameAssignee(other, one));
  return others.length ? others : [ANYONE];
}

export function toggleAssignee(chosen: readonly AssigneeRef[], one: AssigneeRef): AssigneeRef[] {
  if (chosen.some((other) => isSameAssignee(other, one))) return withoutAssignee(chosen, one);
  return [...chosen.filter((other) => !isAnyone(other)), one];
}
