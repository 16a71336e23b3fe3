/** Of a task; empty for none. */
export type TaskPriority = '' | 'low' | 'medium' | 'high';

const SET: readonly unknown[] = ['low', 'medium', 'high'] satisfies TaskPriority[];

/** None for a value from outside that is no priority. */
export const priorityOf = (value: unknown): TaskPriority =>
  SET.includes(value) ? (value as TaskPriority) : '';
