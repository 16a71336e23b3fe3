import { isIdSet } from '../service/ids';
import { isRecord } from '../values/is-record';
import type { TargetIds, TargetProblem, TargetProblemCode } from './records';

const PROBLEMS: Record<TargetProblemCode, Omit<TargetProblem, 'code'>> = {
  'task-completed': {
    severity: 'warn',
    title: 'Task completed',
    message:
      'This task is completed, and Lumivane may not accept time on it. Pick another task or reopen it in Lumivane.',
  },
  'task-completed-refused': {
    severity: 'block',
    title: 'Task completed',
    message: 'This task is completed. Pick another task or reopen it in Lumivane.',
  },
  'task-missing': {
    severity: 'block',
    title: 'Task not found',
    message:
      "This task can't be found. It may have been deleted, or you may no longer have access to it. Pick another task.",
  },
  'project-archived': {
    severity: 'block',
    title: 'Project archived',
    message: 'This project is archived. Pick another project or restore it in Lumivane.',
  },
  'project-completed': {
    severity: 'warn',
    title: 'Project completed',
    message:
      'This project is marked completed, and Lumivane may not accept time on it. Pick another project or reopen it in Lumivane.',
  },
  'project-missing': {
    severity: 'block',
    title: 'Project not found',
    message:
      "This project can't be found. It may have been deleted, or you may no longer have access to it. Pick another project.",
  },
  'project-time-off': {
    severity: 'block',
    title: 'Time tracking is off',
    message:
      'Time tracking is turned off in this project. Pick another project, or ask a project admin to turn on the Time tab.',
  },
  'task-no-permission': {
    severity: 'block',
    title: "Can't log time here",
    message:
      "You don't have permission to log time on this task. Pick another task, or ask a project admin for access.",
  },
  'no-permission': {
    severity: 'block',
    title: "Can't log time here",
    message:
      "You don't have permission to log time on this. Pick another task or project, or ask a project admin for access.",
  },
};

export const targetProblem = (code: TargetProblemCode): TargetProblem => ({
  code,
  ...PROBLEMS[code],
});

/** Whether a problem stops the log; others only advise. */
export function isBlocking(problem: TargetProblem | null | undefined): boolean {
  return problem?.severity === 'block';
}

/** Why the service refused a log, when its answer says so. */
export function problemFromError(error: unknown, target: TargetIds): TargetProblem | null {
  const code = refusalCode(error, isIdSet(target.taskId));
  return code && targetProblem(code);
}

function refusalCode(error: unknown, hasTask: boolean): TargetProblemCode | null {
  if (!isRecord(error) || error.notSent) return null;
  const status = Number.isInteger(error.status) ? Number(error.status) : 0;
  if (status < 400 || status > 499) return null;
  if (status === 404) return hasTask ? 'task-missing' : 'project-missing';
  if (status === 403) return 'no-permission';
  const answer = typeof error.body === 'string' ? error.body : '';
  if (/archiv/i.test(answer)) return 'project-archived';
  if (hasTask && /complet/i.test(answer)) return 'task-completed-refused';
  if (/not allowed|permission|forbidden|not authori[sz]ed/i.test(answer)) return 'no-permission';
  return null;
}
