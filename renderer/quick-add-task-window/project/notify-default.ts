import { isAnyone, type AssigneeRef } from '@common/tasks/assignees';
import { isSameId } from '@common/service/ids';

/** Whether people get to know by email of a task that is theirs; nobody needs a mail about themselves. */
export function isNotifiedByDefault(
  assignees: readonly AssigneeRef[],
  projectNotifies: boolean,
  ownId: unknown,
): boolean {
  const people = assignees.filter((one) => !isAnyone(one));
  const [first] = people;
  const isOnlyMe = people.length === 1 && first?.type === 'user' && isSameId(first.id, ownId);
  return projectNotifies && people.length > 0 && !isOnlyMe;
}
