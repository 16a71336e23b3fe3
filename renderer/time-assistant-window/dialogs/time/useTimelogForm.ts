import { isIdSet } from '@common/service/ids';
import { isBlocking } from '@common/time-logging/target-problems';
import {
  deleteConfirmation,
  startTimeLabel,
  timelogChanges,
  type TimelogChanges,
} from '@common/time-logging/timelog-edits';
import { isMaybeSaved } from '@shared/api/api-error';
import { useToasts } from '@shared/kit/dialogs/useToasts';
import { useAlert } from '@shared/page/useAlert';
import { useLogTargetCheck } from '@shared/time-logging/useLogTargetCheck';
import { useTimeLogging } from '@shared/time-logging/useTimeLogging';
import { computed, reactive, ref, watch } from 'vue';
import { useDialogError } from '../../shared/useDialogError';
import { useOpenedOn } from '../../shared/useOpenedOn';
import { useTargetChoice } from '../../shared/useTargetChoice';
import type { Timelog } from '../../window/records';
import type { TimelogReports } from './records';
import {
  isTimelogGone,
  timelogDeleteErrorText,
  timelogSaveErrorText,
  unansweredChangeText,
} from './timelog-errors';

interface TimelogFormOptions extends TimelogReports {
  entry: Timelog;
  close: () => void;
}

/** One time log while somebody edits it. Only what they changed is sent. */
export function useTimelogForm({ entry, close, ...reports }: TimelogFormOptions) {
  const { account, nameElsewhere } = useOpenedOn();
  /** The page may have gone to another account, which has nothing of this. */
  const isShown = (): boolean => nameElsewhere.value === null;
  const onSaved: TimelogReports['onSaved'] = (update) => isShown() && reports.onSaved(update);
  const onDeleted: TimelogReports['onDeleted'] = (deletion) =>
    isShown() && reports.onDeleted(deletion);

  const { updateTimelog, deleteTimelog } = useTimeLogging();
  const { showConfirm } = useAlert();
  const toasts = useToasts();

  const isSaving = ref(false);
  const isDeleting = ref(false);
  const { errorText, isOpen, tell } = useDialogError();
  const fields = reactive({
    description: entry.description,
    date: new Date(entry.startTime) as Date | null,
    startTime: startTimeLabel(entry.startTime),
    minutes: entry.minutes,
    isBillable: entry.isBillable,
  });

  const choice = useTargetChoice({ account: () => account });
  const { project, task } = entry;
  choice.start({
    projectId: project?.id,
    projectName: project?.name,
    taskId: task?.id,
    taskName: task?.name,
  });

  const changes = computed<TimelogChanges>(() =>
    timelogChanges(entry, {
      ...fields,
      projectId: choice.projectId.value,
      taskId: choice.task.value?.id,
    }),
  );
  const isTargetChanged = computed(
    () => changes.value.projectId !== undefined || changes.value.taskId !== undefined,
  );
  const canSave = computed(
    () =>
      !entry.isInvoiced &&
      isIdSet(choice.projectId.value) &&
      fields.minutes > 0 &&
      Object.keys(changes.value).length > 0,
  );

  const check = useLogTargetCheck(() => (isTargetChanged.value ? choice.target.value : null), {
    account,
  });
  const isBlocked = computed(() => isBlocking(check.problem.value));

  watch(changes, () => {
    errorText.value = '';
  });

  async function save(): Promise<void> {
    if (!canSave.value || isSaving.value || isDeleting.value || isBlocked.value) return;
    isSaving.value = true;
    errorText.value = '';
    const sent = { ...changes.value };
    // Whoever closes the dialog before anything is sent doesn't want it sent.
    const isWanted = (await check.isAccepted()) && isOpen();
    if (isWanted && (await send(sent)) && isOpen()) close();
    isSaving.value = false;
  }

  async function send(sent: TimelogChanges): Promise<boolean> {
    const { id } = entry;
    const target = isTargetChanged.value ? choice.target.value : null;
    try {
      await updateTimelog(id, sent, { account });
      onSaved({ id, changes: sent });
      return true;
    } catch (error) {
      if (isMaybeSaved(error)) {
        tell(unansweredChangeText);
        onSaved({ id, changes: sent, uncertain: true });
        return false;
      }
      if (isOpen() && target && check.explainFailure(error, target)) return false;
      tell(timelogSaveErrorText(error));
      if (isTimelogGone(error)) onDeleted({ id });
      return false;
    }
  }

  async function remove(): Promise<void> {
    if (entry.isInvoiced || isSaving.value || isDeleting.value) return;
    const { title, message } = deleteConfirmation(entry);
    const isSure = await showConfirm(message, { title, confirmText: 'Delete', isDanger: true });
    if (!isSure || !isOpen() || isSaving.value || isDeleting.value) return;
    isDeleting.value = true;
    errorText.value = '';
    const isGone = await sendDeletion();
    isDeleting.value = false;
    if (!isGone) return;
    onDeleted({ id: entry.id });
    if (isOpen()) close();
    toasts.success('Time deleted');
  }

  /** Answers whether the time log is gone, whoever deleted it. */
  async function sendDeletion(): Promise<boolean> {
    const { id } = entry;
    try {
      await deleteTimelog(id, { account });
      return true;
    } catch (error) {
      if (isTimelogGone(error)) return true;
      tell(timelogDeleteErrorText(error));
      if (isMaybeSaved(error)) onDeleted({ id, uncertain: true });
      return false;
    }
  }

  return {
    nameElsewhere,
    fields,
    choice,
    problem: check.problem,
    isBlocked,
    canSave,
    isSaving,
    isDeleting,
    errorText,
    save,
    remove,
  };
}
