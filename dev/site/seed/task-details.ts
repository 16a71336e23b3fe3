import type { Installation, Task } from '../world/records';
import { newTask } from '../world/new-task';
import { COMMENT_THREADS } from './comment-threads';
import { type SeedDay } from './projects';
import type { Random } from './random';
import { GENERAL_NOTES, TASK_TEXTS, type TaskText } from './task-texts';

const HOUR_MS = 3_600_000;
/** Longer beginnings first: "Write tests for" is no case of "Write". */
const BEGINNINGS = Object.keys(TASK_TEXTS).toSorted((a, b) => b.length - a.length);

/**
 * Gives tasks what people leave in them: a description, steps, and what colleagues say. No project
 * has the same words twice.
 */
export function addTaskDetails(site: Installation, random: Random, day: SeedDay): void {
  const written = new Set<string>();
  const isNew = (task: Task, words: string): boolean => {
    const key = `${task.projectId} ${words}`;
    return !written.has(key) && Boolean(written.add(key));
  };
  for (const task of site.tasks.all()) {
    const found = textFor(task.name);
    if (!found || task.description) continue;
    const { description, steps } = found.text;
    if (random.chance(0.6) && isNew(task, description)) {
      task.description = description.replace('{thing}', found.thing);
      if (steps) addSubtasks(site, task, steps, { done: random.between(0, steps.length - 1), day });
    } else if (random.chance(0.4)) {
      const note = random.pick(GENERAL_NOTES);
      if (isNew(task, note)) task.description = note;
    }
    if (random.chance(0.14)) addThread(site, task, random, day);
  }
}

function textFor(name: string): { text: TaskText; thing: string } | undefined {
  const beginning = BEGINNINGS.find((words) => name.startsWith(`${words} `));
  const text = beginning && TASK_TEXTS[beginning];
  return text ? { text, thing: name.slice(beginning.length + 1) } : undefined;
}

/** The first `done` steps are completed; all of them when the task itself is. */
export function addSubtasks(
  site: Installation,
  task: Task,
  names: string[],
  { done, day }: { done: number; day: SeedDay },
): void {
  const list = site.tasklists.get(task.tasklistId);
  const author = site.people.get(task.createdById);
  if (!list || !author) return;
  names.forEach((name, index) => {
    const isDone = task.status === 'completed' || index < done;
    site.tasks.add({
      ...newTask(list, name, author, day.now),
      parentTaskId: task.id,
      createdAt: task.createdAt,
      ...(isDone && { status: 'completed', progress: 100, completedAt: task.updatedAt }),
    });
  });
}

function addThread(site: Installation, task: Task, random: Random, { now }: SeedDay): void {
  const members = site.projects.get(task.projectId)?.memberIds ?? [];
  const authors = random.some(members, 2);
  const texts = random.pick(COMMENT_THREADS);
  let hoursAgo = random.between(texts.length, 24 * 12);
  texts.forEach((text, index) => {
    site.comments.add({
      taskId: task.id,
      authorId: authors[index % authors.length] ?? task.createdById,
      at: new Date(now.getTime() - hoursAgo * HOUR_MS).toISOString(),
      text,
    });
    hoursAgo = Math.max(1, hoursAgo - random.between(1, 9));
  });
}
