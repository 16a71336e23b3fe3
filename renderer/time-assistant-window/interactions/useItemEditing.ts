import { isIdSet, isSameId } from '@common/service/ids';
import type { LogTarget } from '@common/time-assistant/records/suggestions';
import { useAccountStore } from '@shared/accounts/account-store';
import { shallowRef, watch } from 'vue';
import { suggestRuleFromActivity } from '../ai/rule-proposals';
import type {
  EditableItem,
  InitialTask,
  ProjectAssignment,
  SavedSuggestion,
} from '../dialogs/log/records';
import { useGuessRules } from '../rules/useGuessRules';
import { recordOf } from '../shared/day-item';
import { openOnceFree } from '../shared/late-dialogs';
import { orTell } from '../shared/or-tell';
import type { RuleProposal, RuleToOpen } from '../shared/records';
import type { DayContext } from '../store/day-edits';
import { useTimeAssistantStore } from '../store/time-assistant-store';
import { useDayAccount } from '../store/useDayAccount';
import type { SuggestionListItem } from '../timeline/useSuggestionList';
import type { Timeline } from '../timeline/useTimeline';

interface Editing {
  suggestion: EditableItem;
  ruleProposal: RuleProposal | null;
  aiPrompt: string | null;
  /** The project and task that a rule filled in. */
  ruleTarget: LogTarget | null;
}

interface Picking {
  item: SuggestionListItem;
  day: DayContext | null;
  projectId: string;
  projectName: string;
  task: InitialTask | null;
  billable: boolean | null;
  ruleProposal: RuleProposal | null;
}

/** The dialogs that edit an item, or its project alone: what they begin with, and what becomes of it. */
export function useItemEditing(
  { dialogs, edits, guessFor }: Pick<Timeline, 'dialogs' | 'edits' | 'guessFor'>,
  promptFor: (suggestionId: string) => string | null,
) {
  const store = useTimeAssistantStore();
  const accounts = useAccountStore();
  const dayAccount = useDayAccount();
  const { openNewRule } = useGuessRules();
  const editing = shallowRef<Editing | null>(null);
  const picking = shallowRef<Picking | null>(null);

  function ruleProposalFor(item: SuggestionListItem): RuleProposal | null {
    if (!dayAccount.value) return null;
    return item.type === 'calendar'
      ? suggestRuleFromActivity({ calendarTitle: item.event.title })
      : suggestRuleFromActivity({ items: item.log.guessSources?.items });
  }

  function beginEditing(item: SuggestionListItem): Editing {
    const ruleProposal = ruleProposalFor(item);
    if (item.type === 'log') {
      const aiPrompt = promptFor(item.log.id);
      return { suggestion: item.log, ruleProposal, aiPrompt, ruleTarget: null };
    }
    const { event } = item;
    const { id, title, description, duration, editedDuration, billable } = event;
    const { startTime, originalStartTime } = event;
    const target = targetOf(event);
    const suggestion: EditableItem = {
      id,
      description: description || title,
      startTime,
      originalStartTime,
      duration: editedDuration || duration,
      ...target,
      billable,
      _isCalendarEvent: true,
    };
    const ruleTarget = event._fromRule ? target : null;
    return { suggestion, ruleProposal, aiPrompt: null, ruleTarget };
  }

  function beginPicking(item: SuggestionListItem): Picking {
    const own = recordOf(item);
    const guess = item.type === 'log' && !isIdSet(own.projectId) ? guessFor(item.log) : null;
    const { projectId, projectName, taskId, taskName } = targetOf(guess ?? own);
    return {
      item,
      day: store.shownDay,
      projectId: isIdSet(projectId) ? String(projectId) : 'none',
      projectName: projectName ?? '',
      task: isIdSet(taskId) ? { id: taskId, name: taskName ?? '', projectId } : null,
      billable: own.billable ?? null,
      ruleProposal: ruleProposalFor(item),
    };
  }

  // As they stood when the dialog opened: a reload changes nothing under the person's hands. The first one
  // may be open before its code is there.
  const { subjects } = dialogs;
  watch(
    () => subjects.editItem,
    (item) => {
      editing.value = item ? beginEditing(item) : null;
    },
    { flush: 'sync', immediate: true },
  );
  watch(
    () => subjects.pickProject,
    (item) => {
      picking.value = item ? beginPicking(item) : null;
    },
    { flush: 'sync', immediate: true },
  );

  /** It is a rule of the account that the item is of. */
  const openRule = (rule: RuleToOpen, accountUuid: string | null | undefined): Promise<void> =>
    openOnceFree(() => {
      if (accountUuid === accounts.currentAccount?.uuid) openNewRule(rule);
    });

  async function save(
    step: Promise<void>,
    logText: string,
    rule: RuleToOpen | null,
    accountUuid: string | null | undefined,
  ): Promise<void> {
    const sentence = "Couldn't save your changes. Try again.";
    const isSaved = await orTell(step, `[TimelineView] ${logText}`, sentence);
    if (isSaved && rule) await openRule(rule, accountUuid);
  }

  /** The dialog has stored a suggestion's changes itself. */
  async function onSaved({ day, suggestionId, updates, ruleToOpen }: SavedSuggestion) {
    const { suggestion, ruleTarget } = editing.value ?? {};
    const isEvent = suggestion?.id === suggestionId && suggestion._isCalendarEvent;
    if (!isEvent) {
      if (ruleToOpen) await openRule(ruleToOpen, day.accountUuid);
      return;
    }
    // What a rule filled in, and nobody touched, stays the rule's.
    const { projectId, projectName, taskId, taskName, ...others } = updates;
    const target = { projectId, projectName, taskId, taskName };
    const changes = isSameTarget(target, ruleTarget) ? others : { ...others, ...target };
    const stored = edits.updateCalendarEventEdits(suggestionId, changes, day.accountUuid);
    await save(stored, 'calendar event edit failed', ruleToOpen, day.accountUuid);
  }

  async function onPicked(assignment: ProjectAssignment, ruleToOpen: RuleToOpen | null) {
    if (!picking.value) return;
    const { item, day } = picking.value;
    const stored =
      item.type === 'log'
        ? store.updateSuggestion(item.log.id, { ...assignment }, day)
        : edits.updateCalendarEventEdits(item.event.id, { ...assignment }, day?.accountUuid);
    await save(stored, 'Pick project failed', ruleToOpen, day?.accountUuid);
  }

  return { editing, picking, onSaved, onPicked };
}

const targetOf = ({ projectId, projectName, taskId, taskName }: Partial<LogTarget>): LogTarget => ({
  projectId: projectId ?? null,
  projectName: projectName ?? null,
  taskId: taskId ?? null,
  taskName: taskName ?? null,
});

function isSameTarget(one: LogTarget, other: LogTarget | null | undefined): boolean {
  const isSame = (a: unknown, b: unknown) => isSameId(a, b) || (!isIdSet(a) && !isIdSet(b));
  return (
    other != null && isSame(one.projectId, other.projectId) && isSame(one.taskId, other.taskId)
  );
}
