import type { Timelog } from '../../window/records';

/** What a time log is called: by what was written, or else by where it went. */
export function timelogTexts({
  project,
  description,
  task,
}: Pick<Timelog, 'project' | 'description' | 'task'>): { project: string; title: string } {
  const name = project?.name || 'No project';
  return { project: name, title: description || task?.name || name };
}
