import type { Installation, Person, Task } from '../../world/records';
import type { World } from '../../world/world';

export interface Comment {
  taskId: number;
  authorId: number;
  at: string;
  text: string;
}

interface Conversations {
  comments: Comment[];
  /** When somebody last opened their inbox or their notifications. */
  readAt: Map<string, string>;
}

const TEXTS = [
  'I’ve started on this. The first version will be ready tomorrow afternoon.',
  'Can we keep the wording from last year? The client liked it.',
  'Looks good to me. One small thing: the date in the second line is wrong.',
  'I’d wait for the client’s answer before we go on.',
  'Checked it on my phone as well, works fine.',
  'The numbers are in the files now. Could you have a look before Thursday?',
];

/** A reset of the site makes new installations, and with them new conversations. */
const kept = new WeakMap<Installation, Conversations>();

function conversationsOf(world: World, site: Installation): Conversations {
  let found = kept.get(site);
  if (!found) {
    found = { comments: firstComments(world, site), readAt: new Map() };
    kept.set(site, found);
  }
  return found;
}

function firstComments(world: World, site: Installation): Comment[] {
  const now = world.now().getTime();
  return site.tasks
    .where((task) => task.id % 9 === 0 && task.status === 'new')
    .flatMap((task, index) => {
      const members = site.projects.get(task.projectId)?.memberIds ?? [];
      const authorId = members[index % members.length] ?? task.createdById;
      const text = TEXTS[index % TEXTS.length] ?? '';
      const at = new Date(now - (1 + ((index * 7) % 89)) * 3_600_000).toISOString();
      return { taskId: task.id, authorId, at, text };
    });
}

export function commentsOn(world: World, site: Installation, task: Task): Comment[] {
  return conversationsOf(world, site).comments.filter(({ taskId }) => taskId === task.id);
}

export function addComment(world: World, site: Installation, comment: Omit<Comment, 'at'>): void {
  const at = world.now().toISOString();
  conversationsOf(world, site).comments.push({ ...comment, at });
}

export function latestComments(world: World, site: Installation, count: number): Comment[] {
  const { comments } = conversationsOf(world, site);
  return comments.toSorted((a, b) => b.at.localeCompare(a.at)).slice(0, count);
}

/** What waits for somebody: comments in the inbox, new tasks among the notifications. */
export interface Message extends Comment {
  isUnread: boolean;
}

export type Box = 'inbox' | 'notifications';

export function messagesFor(world: World, site: Installation, person: Person, box: Box): Message[] {
  const { comments, readAt } = conversationsOf(world, site);
  const isMine = ({ assigneeIds }: Task): boolean => assigneeIds.includes(person.id);
  const lastRead = readAt.get(`${box}-${person.id}`) ?? daysAgo(world, 1);
  const found =
    box === 'inbox'
      ? comments.filter(({ taskId, authorId }) => {
          const task = site.tasks.get(taskId);
          return task && authorId !== person.id && isMine(task);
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
  conversationsOf(world, site).readAt.set(`${box}-${person.id}`, world.now().toISOString());
}

function daysAgo(world: World, days: number): string {
  return new Date(world.now().getTime() - days * 86_400_000).toISOString();
}
