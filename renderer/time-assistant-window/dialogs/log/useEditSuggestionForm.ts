import { messageOf } from '@common/errors/message-of';
import { minutesToLog, timestampToMinuteOfDay } from '@common/time-assistant/recorded-time';
import { formatClockText, formatServiceClock, parseClockText } from '@common/time/clock-text';
import { useLogger } from '@shared/page/useLogger';
import { computed, reactive, ref } from 'vue';
import { ruleTargetOf } from '../../ai/rule-proposals';
import { readBillableDefault } from '../../shared/logging-defaults';
import type { RuleProposal } from '../../shared/records';
import { plainText } from '../../shared/texts';
import { useDialogError } from '../../shared/useDialogError';
import { useOpenedOn } from '../../shared/useOpenedOn';
import { useTargetChoice } from '../../shared/useTargetChoice';
import { useTimeAssistantStore } from '../../store/time-assistant-store';
import type { EditableItem, SavedSuggestion, SuggestionUpdates } from './records';

interface EditSuggestionOptions {
  item: EditableItem;
  onSaved: (saved: SavedSuggestion) => void;
  close: () => void;
}

/** One suggestion, or calendar entry, while somebody corrects it before it is logged. */
export function useEditSuggestionForm({ item, onSaved, close }: EditSuggestionOptions) {
  const { day, account } = useOpenedOn();
  const store = useTimeAssistantStore();
  const isSaving = ref(false);
  const { errorText, tell } = useDialogError();

  const description = item.description ?? '';
  const initial = {
    description: item._isCalendarEvent ? plainText(description) : description,
    startTime: formatClockText(timestampToMinuteOfDay(item.startTime)),
    minutes: minutesToLog(item),
  };
  const fields = reactive({
    ...initial,
    date: new Date(item.startTime) as Date | null,
    isBillable: item.billable ?? readBillableDefault(),
  });

  const choice = useTargetChoice({ account: () => account, remembersPick: true });
  choice.start(item);

  /** "09:05 - 10:30". */
  const rangeText = computed(() => {
    const start = parseClockText(fields.startTime);
    if (start === null || !fields.minutes) return '';
    return [start, start + fields.minutes].map(formatServiceClock).join(' - ');
  });

  /** It stays on its day. Null while nothing about its time was changed. */
  function changedTimes(): Partial<SuggestionUpdates> | null {
    const isSame = fields.startTime === initial.startTime && fields.minutes === initial.minutes;
    const minuteOfDay = parseClockText(fields.startTime);
    if (isSame || minuteOfDay === null) return null;
    const start = new Date(item.startTime);
    // Of an hour that comes twice, the clock text can't tell which one it is.
    const startTime =
      fields.startTime === initial.startTime
        ? start.setSeconds(0, 0)
        : start.setHours(0, minuteOfDay, 0, 0);
    const duration = fields.minutes * 60_000;
    const originalStartTime = item.originalStartTime ?? item.startTime;
    return {
      startTime,
      ...(item._isCalendarEvent && { originalStartTime }),
      endTime: startTime + duration,
      duration,
    };
  }

  function updates(): SuggestionUpdates {
    const { minutes } = fields;
    const hasOwnLength = minutes !== initial.minutes || Boolean(item.editedDuration);
    return {
      ...choice.namedTarget(),
      billable: fields.isBillable,
      ...(fields.description !== initial.description && { description: fields.description }),
      ...(hasOwnLength && { editedDuration: minutes * 60_000 }),
      ...changedTimes(),
    };
  }

  /** With a proposal, the rules manager opens on a rule for the chosen project afterwards. */
  async function save(proposal: RuleProposal | null = null): Promise<void> {
    if (isSaving.value || !canSave.value) return;
    const target = proposal && ruleTargetOf(choice);
    if (proposal && !target) return;
    isSaving.value = true;
    errorText.value = '';
    const changes = updates();
    try {
      if (!item._isCalendarEvent) await store.updateSuggestion(item.id, changes, day);
      const ruleToOpen = proposal && target && { ...proposal, target };
      onSaved({ day, suggestionId: item.id, updates: changes, ruleToOpen });
      close();
    } catch (error) {
      const data = { error: messageOf(error) };
      void useLogger().error('EditSuggestionModal', 'Error saving suggestion', data);
      tell("Couldn't save your changes. Try again.");
    } finally {
      isSaving.value = false;
    }
  }

  /** A suggestion without any length would only hide its time. */
  const canSave = computed(() => fields.minutes > 0);

  return { fields, choice, rangeText, canSave, isSaving, errorText, save };
}
