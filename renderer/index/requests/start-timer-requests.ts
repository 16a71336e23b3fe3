import type { AccountRecord } from '@common/accounts/records';
import { isIdSet, isSameId, type ServiceId } from '@common/service/ids';
import { canLogTimeOn } from '@common/projects/logging-problem';
import type {
  LiveTimer,
  NewTimerForm,
  TimerStartRequest,
  TimerStartResult,
} from '@common/timers/records';
import type { useAccountStore } from '@shared/accounts/account-store';
import { apiClient } from '@shared/api/api-client';
import { pageBridge } from '@shared/page/page-bridge';
import { saveBeforeQuit } from '@shared/page/save-before-quit';
import { readTask } from '@shared/tasks/read-task';
import { useTargetChecks } from '@shared/time-logging/useTargetChecks';
import {
  commitNewTimer,
  newTimerCreation,
  NOT_ADDED,
  prepareNewTimer,
  type NewTimerPlan,
} from '@shared/timers/new-timer/prepare-new-timer';
import { readProject } from '@shared/timers/service/read-project';
import type { useTimerStore } from '@shared/timers/timer-store';

interface Stores {
  timerStore: ReturnType<typeof useTimerStore>;
  accountStore: ReturnType<typeof useAccountStore>;
}

type Result = TimerStartResult;

/** Starts the timers that are asked for in the tabbed window, one after another. */
export function useStartTimerRequests({ timerStore, accountStore }: Stores) {
  const { checkTargets, isBlocking } = useTargetChecks();
  let isReady = false;
  let isDraining = false;
  let stopListening: (() => void) | undefined;
  /** The requests that waits and that is answered, by their press: other timers may be started since. */
  let asked = newTimerCreation();
  let taken = asked;

  /** The tab says what became of it, so no alert of this window may. */
  async function prepare(
    account: AccountRecord,
    form: Pick<NewTimerForm, 'name' | 'task' | 'project'>,
  ): Promise<{
    plan: NewTimerPlan | null;
    said: Pick<Result, 'message'>;
  }> {
    let message: string | undefined;
    const plan = await prepareNewTimer({
      form: { time: 0, description: '', autoStart: true, syncWithLumivane: true, ...form },
      existingTimers: timersOf(account),
      accountUuid: account.uuid,
      account,
      creation: taken,
      followCreation: timerStore.followCreation,
      showAlert: (text) => {
        message ??= text;
        return Promise.resolve();
      },
    });
    return { plan, said: message === undefined ? {} : { message } };
  }

  async function refusal(
    { uuid }: AccountRecord,
    target: { taskId?: string; projectId?: ServiceId },
  ) {
    // The check asks the current account, and only advises.
    if (uuid !== accountStore.currentAccount?.uuid) return null;
    const found = await checkTargets([target]).catch(() => null);
    const problem = found?.problems[0];
    return problem && isBlocking(problem) ? problem.code : null;
  }

  /** While an account switch is under way, the list may still be another's. */
  const timersOf = (account: AccountRecord): LiveTimer[] =>
    timerStore.timers.filter(({ uuid }) => !uuid || uuid === account.uuid);

  function selectExisting(
    account: AccountRecord,
    matches: (timer: LiveTimer) => boolean,
  ): LiveTimer | undefined {
    const existing = timersOf(account).find(matches);
    if (existing) void timerStore.selectTimer(existing);
    return existing;
  }

  async function startPlanned(plan: NewTimerPlan, names: Partial<Result>): Promise<Result> {
    if (!(await commitNewTimer(timerStore, plan))) {
      return { status: 'failed', message: NOT_ADDED, ...names };
    }
    if ('existingTimerId' in plan) return { status: 'exists', ...names };
    return { status: 'started', synced: plan.startedOnLumivane, ...names };
  }

  // The account is the request's from beginning to end: ids mean something else in another one.
  async function startForTask(account: AccountRecord, taskId: string): Promise<Result> {
    const existing = selectExisting(account, (timer) => isSameId(timer.taskId, taskId));
    if (existing) return { status: 'exists', taskName: existing.task || existing.name };
    const task = await readTask(apiClient.forAccount(account), taskId).catch(() => null);
    if (!task) return { status: 'task-missing' };
    const taskName = task.content;
    if (task.completed) return { status: 'task-completed', taskName };
    if (!canLogTimeOn(task)) return { status: 'no-permission', taskName };
    const reason = await refusal(account, { taskId, projectId: task['project-id'] });
    if (reason) {
      return { status: 'refused', reason, taskName, projectName: task['project-name'] ?? '' };
    }
    const { plan, said } = await prepare(account, { name: taskName, task });
    if (!plan) return { status: 'failed', taskName, ...said };
    return startPlanned(plan, { taskName, ...said });
  }

  async function startForProject(account: AccountRecord, projectId: string): Promise<Result> {
    const existing = selectExisting(
      account,
      (timer) => !isIdSet(timer.taskId) && isSameId(timer.projectId, projectId),
    );
    if (existing) return { status: 'exists', projectName: existing.project || existing.name };
    const project = await readProject(apiClient.forAccount(account), projectId).catch(() => null);
    if (!project?.name) return { status: 'project-missing' };
    const projectName = project.name;
    const reason = await refusal(account, { projectId });
    if (reason) return { status: 'refused', reason, projectName };
    const id = Number(project.id) || project.id || projectId;
    const { plan, said } = await prepare(account, {
      name: projectName,
      project: { ...project, id },
    });
    if (!plan) return { status: 'failed', projectName, ...said };
    return startPlanned(plan, { projectName, ...said });
  }

  async function answer(request: TimerStartRequest): Promise<Result> {
    const kind = 'taskId' in request ? {} : { kind: 'project' as const };
    const account = accountStore.currentAccount;
    if (request.accountUuid !== account?.uuid) {
      return { status: 'wrong-account', ...kind };
    }
    const result =
      'taskId' in request
        ? await startForTask(account, request.taskId)
        : await startForProject(account, request.projectId);
    return { ...result, ...kind };
  }

  async function answerAll(): Promise<void> {
    const { takePendingTimerStart, reportTimerStart } = pageBridge();
    for (;;) {
      const request = await takePendingTimerStart?.();
      if (!request) return;
      taken = asked;
      const result = await answer(request).catch((error: unknown): Result => {
        console.error('[StartTimerRequests] Could not start the timer:', error);
        return { status: 'failed' };
      });
      reportTimerStart?.(result);
    }
  }

  async function drainPendingStarts(): Promise<void> {
    if (!isReady || isDraining) return;
    isDraining = true;
    const answered = answerAll();
    // Whoever quits right after the press finds the timer at the next start.
    const forgetQuit = saveBeforeQuit(() => answered);
    try {
      await answered;
    } finally {
      forgetQuit();
      isDraining = false;
    }
  }

  return {
    listen(): void {
      stopListening = pageBridge().onTimerStartPending?.(() => {
        asked = newTimerCreation();
        void drainPendingStarts();
      });
    },
    /** The timers are there: what was asked for before can be answered. */
    markReady(): void {
      isReady = true;
      void drainPendingStarts();
    },
    stop: (): void => stopListening?.(),
  };
}
