import { parseAIJson } from '@common/ai/answer-json';
import { stripSubtaskTriggers } from '@common/ai/answer-lines';
import { priorityOf } from '@common/tasks/priorities';
import type { TaskFill } from '@common/tasks/records';
import { parseTypedDate } from '@common/time/typed-date';
import { isLocalDay } from '@common/time/local-day';
import { cutText } from '@common/values/cut-text';
import { isRecord } from '@common/values/is-record';
import { textOf } from '@common/values/text-of';

const LONGEST_NAME = 255;
const LONGEST_DESCRIPTION = 10_000;
const MOST_SUBTASKS = 12;

/** The task in an AI's answer; null when there is none that says anything. */
export function readFillAnswer(answer: string): TaskFill | null {
  const found = parseAIJson(answer);
  if (!isRecord(found)) return null;
  const fill: TaskFill = {
    name: cutText(textOf(found.name).replace(/\s+/g, ' '), LONGEST_NAME),
    description: textOf(found.description).trim().slice(0, LONGEST_DESCRIPTION),
    priority: priorityOf(textOf(found.priority).trim().toLowerCase()),
    dueDate: dayOf(found.dueDate),
    subtasks: subtasksOf(found.subtasks),
  };
  return Object.values(fill).some((value) => value.length > 0) ? fill : null;
}

function dayOf(value: unknown): string {
  const day = textOf(value).trim();
  return isLocalDay(day) && parseTypedDate(day) ? day : '';
}

function subtasksOf(value: unknown): string[] {
  const subtasks = new Map<string, string>();
  for (const entry of Array.isArray(value) ? value : []) {
    const subtask = stripSubtaskTriggers(textOf(entry));
    const key = subtask.toLowerCase();
    if (subtask && subtasks.size < MOST_SUBTASKS && !subtasks.has(key)) subtasks.set(key, subtask);
  }
  return [...subtasks.values()];
}
