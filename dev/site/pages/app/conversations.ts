import type { Comment, Installation, Person, Task } from '../../world/records';
import type { World } from '../../world/world';

/** What waits for somebody: comments in the inbox, new tasks among the notifications. */
interface Message extends Omit<Comment, 'id'> {
  isUnread: boolean;
}

export type Box = 'inbox' | 'notifications';

export function messagesFor(world: World, site: Installation, person: Person, box: Box): Message[] {
  const isMine = ({ assigneeIds }: Task): boolean => assigneeIds.includes(person.id);
  const lastRead = site.readTimes[`${box}-${person.id}`] ?? yesterday(world);
  const found =
    box === 'inbox'
      ? site.comments.where(({ taskId, authorId }) => {
          const task = site.tasks.get(taskId);
          return task !== undefined && authorId !== person.id && isMine(task);
        })
      : site.tasks
          .where((task) => task.status === 'new' && isMine(task) && task.createdById !== person.id)
          .map((task) => ({
            taskId: task.id,
            authorId: task.createdById,
            at: task.createdAt,
            text: 'gave you a task',
          }));
  return found
    .toSorted((a, b) => b.at.localeCompare(a.at))
    .slice(0, 40)
    .map((message) => ({ ...message, isUnread: message.at > lastRead }));
}

export function markRead(world: World, site: Installation, person: Person, box: Box): void {
  site.readTimes[`${box}-${person.id}`] = world.now().toISOString();
}

function yesterday(world: World): string {
  return new Date(world.now().getTime() - 86_400_000).toISOString();
}
