import { isIdSet, targetKey, type ServiceId } from '../service/ids';
import { judgeTarget } from './judge-target';
import type { TargetIds, TargetCheckResult, TargetLookup } from './records';
import { targetProblem } from './target-problems';
import {
  readProjects,
  readTaskPermissions,
  readTasks,
  TARGET_CHECK_RULES,
  type ReadService,
  type TargetFindings,
} from './target-reads';
import { withinLimit } from './within-limit';

/**
 * Why tasks and projects can't take time. Reads that fail or are too slow leave their targets without
 * a problem, so that the log goes ahead.
 */
export async function checkLogTargets(
  targets: readonly TargetIds[],
  read: ReadService,
  limitMs: number = TARGET_CHECK_RULES.checkTimeoutMs,
): Promise<TargetCheckResult> {
  if (!targets.some(targetKey)) return noTargetProblems(targets);
  const lookup = await lookUpTargets(targets, read, limitMs);
  const codes = targets.map((target) => judgeTarget(target, lookup));
  return {
    problems: codes.map((code) => code && targetProblem(code)),
    lookup,
    checked: lookup.tasks !== null || lookup.projects !== null,
  };
}

export const noTargetProblems = (targets: readonly TargetIds[]): TargetCheckResult => ({
  problems: targets.map(() => null),
  lookup: null,
  checked: false,
});

async function lookUpTargets(
  targets: readonly TargetIds[],
  read: ReadService,
  limitMs: number,
): Promise<TargetLookup> {
  const taskIds = distinctIds(targets.map(({ taskId }) => taskId));
  const withoutTask = targets.filter(({ taskId }) => !isIdSet(taskId));
  const projectIds = distinctIds(withoutTask.map(({ projectId }) => projectId));
  const questions = [
    { ids: taskIds, ask: readTasks },
    { ids: taskIds, ask: readTaskPermissions },
    { ids: projectIds, ask: readProjects },
  ];
  const lookup: TargetLookup = { tasks: null, projects: null, taskPermissions: null, asked: 0 };
  await withinLimit(limitMs, 'Target check', (race) =>
    Promise.all(
      questions.map(async ({ ids, ask }) => {
        const pages = pagesOf(ids);
        lookup.asked += pages.length;
        try {
          // All or none: the tasks of a page that failed would look deleted.
          const findings = await Promise.all(pages.map((page) => race(ask(page.join(','), read))));
          for (const found of findings) add(lookup, found);
        } catch (error) {
          lookup.error ??= error;
        }
      }),
    ),
  );
  return lookup;
}

function add(lookup: TargetLookup, { tasks, projects, taskPermissions }: TargetFindings): void {
  if (tasks) lookup.tasks = new Map([...(lookup.tasks ?? []), ...tasks]);
  if (taskPermissions) {
    lookup.taskPermissions = new Map([...(lookup.taskPermissions ?? []), ...taskPermissions]);
  }
  if (!projects) return;
  const known = new Map(lookup.projects);
  // Field by field, because only one of the reads tells the user's rights.
  for (const [id, project] of projects) known.set(id, { ...known.get(id), ...project });
  lookup.projects = known;
}

const distinctIds = (ids: (ServiceId | null | undefined)[]): string[] => [
  ...new Set(ids.filter(isIdSet).map(String)),
];

function pagesOf(ids: string[]): string[][] {
  const { pageSize } = TARGET_CHECK_RULES;
  const count = Math.ceil(ids.length / pageSize);
  return Array.from({ length: count }, (_, page) =>
    ids.slice(page * pageSize, (page + 1) * pageSize),
  );
}
