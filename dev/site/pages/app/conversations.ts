import type { Comment, Installation, Person, Task } from '../../world/records';
import type { World } from '../../world/world';

/** What waits for somebody: comments in the inbox, new tasks among the notifications. */
interface Message extends Omit<Comment, 'id'> {
  isUnread: boolean;
}

export type Box = 'inbox' | 'notifications';

/** When somebody last opened a box. A reset of the site makes new installations, all unread. */
const kept = new WeakMap<Installation, Map<string, string>>();

function readTimes(site: Installation): Map<string, string> {
  const times = kept.get(site) ?? new Map<string, string>();
  kept.set(site, times);
  return times;
}

export function messagesFor(world: World, site: Installation, person: Person, box: Box): Message[] {
  const isMine = ({ assigneeIds }: Task): boolean => assigneeIds.includes(person.id);
  const lastRead = readTimes(site).get(`${box}-${person.id}`) ?? yesterday(world);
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
  readTimes(site).set(`${box}-${person.id}`, world.now().toISOString());
}

function yesterday(world: World): string {
  return new Date(world.now().getTime() - 86_400_000).toISOString();
}
