import { messageOf } from '@common/errors/message-of';
import { isIdSet, type ServiceId } from '@common/service/ids';
import { apiClient } from '@shared/api/api-client';
import { isMaybeSaved } from '@shared/api/api-error';
import { useToasts } from '@shared/kit/dialogs/useToasts';
import { useAlert } from '@shared/page/useAlert';
import { useLogger } from '@shared/page/useLogger';
import { useTimeLogging } from '@shared/time-logging/useTimeLogging';
import { reactive } from 'vue';
import { blockTimelogId } from '../calendar/block-timelog';
import type { CalendarEntry } from '../calendar/records';
import { isTimelogGone as isGone, timelogDeleteErrorText } from '../dialogs/time/timelog-errors';
import { blockUrl, deleteActionOf } from './time-block-edit';
import type { UndoOffers } from './undo-offers';
import type { TimeBlockDragOptions } from './useTimeBlockDrag';

interface DeletionOptions extends TimeBlockDragOptions {
  busyIds: Set<string>;
  undos: UndoOffers;
  /** The block as the service has it now. */
  currentOf: (block: CalendarEntry) => CalendarEntry;
}

const QUESTIONS = {
  timelog: {
    title: 'Delete time log',
    message:
      'Are you sure you want to delete this time log? Deleting will revert back to a time block.',
    confirmText: 'Yes, delete time log',
  },
  block: {
    title: 'Delete this time block?',
    message: 'You cannot undo this.',
    confirmText: 'Delete time block',
  },
};

/** Deletes time blocks; of one that was logged, only its time log. */
export function useTimeBlockDeletion(options: DeletionOptions) {
  const { busyIds, undos, currentOf, getAccount, onChanged, onTimelogDeleted } = options;
  const { deleteTimelog } = useTimeLogging();
  const { showConfirm } = useAlert();
  const logger = useLogger();
  const toasts = useToasts();
  const removedIds = reactive(new Set<string>());

  type Account = ReturnType<typeof getAccount>;

  async function deleteBlock(asked: CalendarEntry): Promise<void> {
    const action = deleteActionOf(asked, busyIds.has(asked.id));
    if (!action.enabled) return;
    const account = getAccount();
    const { message, ...question } = QUESTIONS[action.logged ? 'timelog' : 'block'];
    if (!(await showConfirm(message, { ...question, isDanger: true }))) return;

    const block = currentOf(asked);
    const { enabled, logged } = deleteActionOf(block, busyIds.has(block.id));
    // It may have been logged meanwhile, which is not what the person was asked about.
    if (!enabled || logged !== action.logged) return;
    undos.touch(block.id);
    busyIds.add(block.id);
    const timelogId = blockTimelogId(block);
    if (isIdSet(timelogId)) await deleteLog(block.id, timelogId, account);
    else await deleteEvent(block, account);
    busyIds.delete(block.id);
  }

  async function deleteLog(eventId: string, id: ServiceId, account: Account): Promise<void> {
    const tellDay = (uncertain?: boolean): void => {
      if (getAccount()?.uuid === account?.uuid) onTimelogDeleted({ id, uncertain });
    };
    try {
      await deleteTimelog(id, { account });
    } catch (error) {
      if (!isGone(error)) {
        const data = { eventId, timelogId: id, error: messageOf(error) };
        void logger.error('TimeAssistant', "Deleting a time block's entry failed", data);
        toasts.error(timelogDeleteErrorText(error));
        if (isMaybeSaved(error)) tellDay(true);
        return;
      }
    }
    tellDay();
    toasts.success('Time log deleted');
  }

  async function deleteEvent(block: CalendarEntry, account: Account): Promise<void> {
    const { id: eventId, calendarId } = block;
    void logger.info('TimeAssistant', 'Deleting a time block', { calendarId, eventId });
    try {
      await apiClient.forAccount(account).delete(blockUrl(block));
    } catch (error) {
      if (!isGone(error)) {
        const data = { eventId, error: messageOf(error) };
        void logger.error('TimeAssistant', 'Deleting a time block failed', data);
        toasts.error('There was a problem deleting the event.');
        if (isMaybeSaved(error)) onChanged({ eventId, logged: false, uncertain: true });
        return;
      }
    }
    removedIds.add(eventId);
    onChanged({ eventId, logged: false, deleted: true });
    toasts.success('Time block deleted');
  }

  return {
    removedIds: removedIds as ReadonlySet<string>,
    deleteBlock,
    /** The service no longer lists them. */
    forgetUnlisted(blocks: readonly CalendarEntry[]): void {
      const listed = new Set(blocks.map(({ id }) => id));
      for (const id of removedIds) if (!listed.has(id)) removedIds.delete(id);
    },
  };
}
