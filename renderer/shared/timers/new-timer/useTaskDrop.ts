import { siteNameOf } from '@common/accounts/names';
import { isSameId } from '@common/service/ids';
import { canLogTimeOn } from '@common/projects/logging-problem';
import { timerFieldsOf } from '@common/tasks/timer-fields';
import type { LiveTimer } from '@common/timers/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { apiClient } from '@shared/api/api-client';
import { withSignInHint } from '@shared/api/api-error';
import { useToasts } from '@shared/kit/dialogs/useToasts';
import { readTask } from '@shared/tasks/read-task';
import { onScopeDispose, ref, watch, type Ref } from 'vue';
import { useTimerStore } from '../timer-store';
import { droppedTask, TASK_TYPE } from './dropped-task';
import { commitNewTimer } from './prepare-new-timer';

/** The timer list's own drags. */
const COLUMN_TYPE = 'application/column-reorder';

const MESSAGES = {
  exists: "A timer for this task already exists, so it's selected.",
  completed: 'This task is complete, so no timer was added.',
  noPermission: "You can't log time on this task, so no timer was added.",
  failed: "Couldn't add a timer for that task. Check your connection and try again.",
  notATask: "That isn't a task from one of your accounts. Drag a task link from Lumivane.",
};

/** Makes a timer of a task that is dropped on the element. */
export function useTaskDrop(zone: Ref<HTMLElement | null>) {
  const accounts = useAccountStore();
  const timers = useTimerStore();
  const toasts = useToasts();
  const isDragging = ref(false);
  const isValidDrag = ref(false);
  let listeners: AbortController | undefined;

  /** Answers what the drag carries, unless it is none of this element's business. */
  function take(event: DragEvent): DataTransfer | null {
    const data = event.dataTransfer;
    if (!data || data.types.includes(COLUMN_TYPE)) return null;
    event.preventDefault();
    event.stopPropagation();
    return data;
  }

  function endDrag(): void {
    isDragging.value = isValidDrag.value = false;
  }

  function onDragOver(event: DragEvent): void {
    const data = take(event);
    if (!data) return;
    const { types } = data;
    const isLink = types.includes('text/uri-list') || types.includes('text/plain');
    isValidDrag.value = types.includes(TASK_TYPE) || (!types.includes('Files') && isLink);
    data.dropEffect = isValidDrag.value ? 'copy' : 'none';
  }

  async function onDrop(event: DragEvent): Promise<void> {
    const data = take(event);
    if (!data) return;
    endDrag();
    const dropped = droppedTask(data, accounts.accounts);
    if (!dropped) {
      toasts.warning(MESSAGES.notATask);
    } else if (dropped.account && dropped.account.uuid !== accounts.currentAccount?.uuid) {
      const site = siteNameOf(dropped.account) || 'another of your accounts';
      toasts.warning(`That task is from ${site}. Switch to that account to add a timer for it.`);
    } else {
      await addTimerFor(dropped.taskId).catch((error: unknown) => {
        console.error('Error adding timer from task:', error);
        toasts.error(withSignInHint(MESSAGES.failed, error));
      });
    }
  }

  const timerFor = (taskId: string): LiveTimer | undefined =>
    timers.timers.find((timer) => isSameId(timer.taskId, taskId));

  function selectExisting(timer: LiveTimer): void {
    toasts.info(MESSAGES.exists);
    void timers.selectTimer(timer);
  }

  async function addTimerFor(taskId: string): Promise<void> {
    const existing = timerFor(taskId);
    if (existing) {
      selectExisting(existing);
      return;
    }
    const account = accounts.currentAccount;
    const chosen = timers.selectedTimerId;
    const task = account && (await readTask(apiClient.forAccount(account), taskId));
    if (!account || !task) throw new Error('The service answered without the task');
    if (task.completed) toasts.warning(MESSAGES.completed);
    else if (!canLogTimeOn(task)) toasts.warning(MESSAGES.noPermission);
    else {
      // Whoever went on to another timer meanwhile stays with that one.
      const select = timers.selectedTimerId === chosen;
      // Dropped twice, or started elsewhere. In another account the same id is another task's.
      const arrived = timers.listAccount() === account.uuid && timerFor(taskId);
      if (arrived) {
        if (select) selectExisting(arrived);
        return;
      }
      const timer = { ...timerFieldsOf(task), uuid: account.uuid };
      const plan = { timer, autoStart: false, startedOnLumivane: false };
      if (!(await commitNewTimer(timers, plan, { select }))) toasts.error(MESSAGES.failed);
    }
  }

  function cleanupListeners(): void {
    listeners?.abort();
    listeners = undefined;
  }

  function setupListeners(): void {
    cleanupListeners();
    const element = zone.value;
    if (!element) return;
    listeners = new AbortController();
    const { signal } = listeners;
    element.addEventListener('dragover', onDragOver, { signal });
    element.addEventListener(
      'dragenter',
      (event) => void (take(event) && (isDragging.value = true)),
      {
        signal,
      },
    );
    element.addEventListener(
      'dragleave',
      (event) => void (take(event) && event.target === element && endDrag()),
      { signal },
    );
    element.addEventListener('drop', (event) => void onDrop(event), { signal });
  }

  watch(zone, setupListeners, { immediate: true, flush: 'post' });
  onScopeDispose(cleanupListeners);

  return { isDragging, isValidDrag, setupListeners, cleanupListeners };
}
