import { messageOf } from '@common/errors/message-of';
import { isIdSet } from '@common/service/ids';
import { startTimeLabel } from '@common/time-logging/timelog-edits';
import { useAccountStore } from '@shared/accounts/account-store';
import { apiClient } from '@shared/api/api-client';
import { ApiError, isMaybeSaved, maybeSavedMessage } from '@shared/api/api-error';
import { useLogger } from '@shared/page/useLogger';
import { computed, reactive, ref, watch } from 'vue';
import { eventsUrl } from '../../shared/event-edits';
import { rememberLastProjectId } from '../../shared/logging-defaults';
import { useDialogError } from '../../shared/useDialogError';
import { useTargetChoice } from '../../shared/useTargetChoice';
import {
  ensureTimeBlocksCalendar,
  timeBlockCreateErrorText,
  timeBlockEventRequest,
} from './create-time-block';
import type { CreatedTimeBlock, TimeBlockDraft } from './records';
import { timeBlockRange } from './time-block-range';

interface TimeBlockFormOptions {
  /** The drawn range, in milliseconds. */
  startTs: number;
  endTs: number;
  /** Also heard when the dialog was closed while the block was on its way. */
  onCreated: (block: CreatedTimeBlock) => void;
  onDraft: (draft: TimeBlockDraft) => void;
  close: () => void;
}

const DAY_MINUTES = 24 * 60;

/** A time block that somebody is about to make of a drawn range. */
export function useTimeBlockForm(options: TimeBlockFormOptions) {
  const { startTs, endTs, onCreated, onDraft, close } = options;
  const accounts = useAccountStore();
  const account = accounts.currentAccount;
  const logger = useLogger();

  const isCreating = ref(false);
  const { errorText, isOpen, tell } = useDialogError();
  const fields = reactive({
    date: new Date(startTs) as Date | null,
    start: startTimeLabel(startTs),
    end: startTimeLabel(endTs),
    description: '',
  });
  const choice = useTargetChoice({ account: () => account });
  const { projectId, projectName, task } = choice;
  choice.startFromMemory();

  const range = computed(() => timeBlockRange(fields.date, fields.start, fields.end));
  const canCreate = computed(
    () =>
      isIdSet(projectId.value) &&
      !choice.isUnnamed.value &&
      range.value !== null &&
      !range.value.sameTime,
  );
  const estimateMinutes = computed(() => {
    const minutes = task.value?.estimateMinutes ?? 0;
    return minutes < DAY_MINUTES ? minutes : 0;
  });

  const draft = computed<TimeBlockDraft | null>(
    () =>
      range.value && {
        startTs: range.value.startTs,
        endTs: range.value.endTs,
        projectId: projectId.value || null,
        projectName: projectId.value && projectName.value,
        taskId: task.value?.id ?? null,
        taskName: task.value?.name ?? '',
      },
  );
  watch(draft, (next) => next && onDraft(next), { immediate: true });
  // Not for the description: whoever types on hasn't read yet that the block may have been saved.
  watch(draft, () => {
    errorText.value = '';
  });
  let isLeftBehind = false;
  watch(
    () => accounts.currentAccount?.uuid,
    () => {
      isLeftBehind = true;
      close();
    },
  );

  function useEstimate(): void {
    if (!range.value) return;
    fields.end = startTimeLabel(range.value.startTs + estimateMinutes.value * 60_000);
  }

  async function create(): Promise<void> {
    if (!canCreate.value || !range.value || isCreating.value) return;
    isCreating.value = true;
    errorText.value = '';
    const isCreated = await send({
      startTs: range.value.startTs,
      endTs: range.value.endTs,
      projectId: projectId.value,
      taskId: task.value?.id ?? null,
      description: fields.description.trim(),
    });
    isCreating.value = false;
    if (isCreated && isOpen()) close();
  }

  async function send(block: CreatedTimeBlock): Promise<boolean> {
    let isSent = false;
    try {
      const client = apiClient.forAccount(account);
      const calendarId = await ensureTimeBlocksCalendar(client, logger);
      // The person has closed it before anything was there.
      if (!isOpen() && !isLeftBehind) return false;
      const data = { calendarId, hasTask: block.taskId !== null };
      void logger.info('TimeAssistant', 'Creating a time block', data);
      isSent = true;
      await client.post(eventsUrl(calendarId), timeBlockEventRequest(block));
      rememberLastProjectId(block.projectId, account?.uuid);
      onCreated(block);
      return true;
    } catch (error) {
      const status = error instanceof ApiError ? (error.status ?? null) : null;
      const data = { error: messageOf(error), status };
      void logger.error('TimeAssistant', 'Creating a time block failed', data);
      // Only the block itself could be there twice.
      const isUncertain = isSent && isMaybeSaved(error);
      tell(isUncertain ? maybeSavedMessage('The time block') : timeBlockCreateErrorText(error));
      if (isUncertain) onCreated({ ...block, uncertain: true });
      return false;
    }
  }

  return {
    fields,
    choice,
    range,
    canCreate,
    estimateMinutes,
    useEstimate,
    isCreating,
    errorText,
    create,
  };
}
