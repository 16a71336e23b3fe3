import type { RuleTarget } from '../shared/records';

/** Where a rule's work goes, in a sentence beside the fields that say it. */
export function targetText(target: RuleTarget | null): string {
  if (!target) return 'the project you choose above';
  const project = target.projectName || 'the project above';
  return target.taskId ? `${project} › ${target.taskName || 'the task above'}` : project;
}
