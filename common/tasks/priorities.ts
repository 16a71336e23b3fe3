/** Of a task; empty for none. */
export type TaskPriority = '' | 'low' | 'medium' | 'high';
