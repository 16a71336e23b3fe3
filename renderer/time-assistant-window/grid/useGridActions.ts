import { isIdSet } from '@common/service/ids';
import type { TimeRange } from '@common/time-assistant/records/activity';
import type { WorkBlock } from '@common/time-assistant/records/work-blocks';
import { useToasts } from '@shared/kit/dialogs/useToasts';
import { ref } from 'vue';
import { loggedItemOf } from '../dialogs/log/logged-item';
import type {
  EditableItem,
  LoggedSuggestion,
  ProjectAssignment,
  ReadyItem,
  SavedSuggestion,
} from '../dialogs/log/records';
import { recordOf } from '../shared/day-item';
import { drawnRange } from '../shared/drawn-range';
import { orTell } from '../shared/or-tell';
import type { DrawnRange, SplitRequest } from '../shared/records';
import { useDialogs } from '../shared/useDialogs';
import type { DayContext } from '../store/day-edits';
import { useTimeAssistantStore } from '../store/time-assistant-store';
import type { CalendarEventEdits } from '../store/useCalendarEventEdits';
import type { BulkLogResult, DayViewEvents, DayViewInputs } from '../window/records';
import type { GridEntry } from './records';
import { splitAtMiddle } from './selected-blocks';
import type { GridSelection } from './useGridSelection';

/** What each dialog was opened with. */
interface DialogSubjects {
  merge: readonly WorkBlock[];
  split: SplitRequest;
  /** The rows that get the project. */
  project: { entries: readonly GridEntry[]; isBulk: boolean; day: DayContext | null };
  edit: { item: EditableItem; aiPrompt: string | null };
  gap: DrawnRange;
  log: readonly ReadyItem[];
}

interface GridActionInputs {
  day: Readonly<DayViewInputs>;
  entryOf: (id: string) => GridEntry | undefined;
  selection: GridSelection;
  selectedBlocks: () => readonly WorkBlock[];
  ready: () => readonly ReadyItem[];
  edits: CalendarEventEdits;
  promptFor: (suggestionId: string) => string | null;
  tell: <Name extends keyof DayViewEvents>(name: Name, ...payload: DayViewEvents[Name]) => void;
}

const NOT_SAVED = "Couldn't save your changes. Try again.";

const isOpen = ({ status }: GridEntry): boolean => status === 'pending' || status === 'accepted';

/** What the toolbar and the rows of the grid do. */
export function useGridActions(inputs: GridActionInputs) {
  const { day, entryOf, selection, edits, tell } = inputs;
  const store = useTimeAssistantStore();
  const toasts = useToasts();
  const dialogs = useDialogs<DialogSubjects>();
  const { subjects, open } = dialogs;
  const isChanging = ref(false);

  const selectedEntries = (): GridEntry[] =>
    selection.selectedIds.value.flatMap((id) => entryOf(id) ?? []);

  /** One after the other, whatever becomes of the others. Answers how many failed. */
  async function changeEach(
    entries: readonly GridEntry[],
    failure: string,
    change: (entry: GridEntry) => Promise<void>,
  ): Promise<number> {
    let failed = 0;
    isChanging.value = true;
    for (const entry of entries) {
      try {
        await change(entry);
      } catch (error) {
        console.error(failure, entry.id, error);
        failed += 1;
      }
    }
    isChanging.value = false;
    return failed;
  }

  function split(id: string | undefined): void {
    const entry = id === undefined ? undefined : entryOf(id);
    if (entry?.type !== 'log') return;
    const request = splitAtMiddle(entry.log, day.workBlocks);
    if (request) return open('split', request);
    console.error('Split failed: no linked work block found');
    toasts.error("This suggestion can't be split.");
  }

  async function hideSelected(): Promise<void> {
    const entries = selectedEntries();
    if (isChanging.value || !entries.length) return;
    const { shownDay } = store;
    const failed = await changeEach(entries, 'Hide failed for', (entry) =>
      entry.type === 'log'
        ? store.discardSuggestion(entry.id, shownDay)
        : edits.discardCalendarEvent(entry.event.id, shownDay?.accountUuid),
    );
    const { length: total } = entries;
    if (failed === total) toasts.error("Couldn't hide these suggestions.");
    else if (failed) {
      const hidden = total - failed;
      toasts.error(`Hid ${hidden} of ${total} suggestions; the rest couldn't be hidden.`);
    }
    // Others may be selected by now.
    selection.deselect(entries.map(({ id }) => id));
  }

  async function assign(assignment: ProjectAssignment): Promise<void> {
    const { entries = [], isBulk, day: assignedOn } = subjects.project ?? {};
    const targets = entries.filter(isOpen);
    const failed = await changeEach(targets, 'Bulk project assign failed for', (entry) =>
      entry.type === 'log'
        ? store.updateSuggestion(entry.id, { ...assignment }, assignedOn)
        : edits.updateCalendarEventEdits(
            entry.event.id,
            { ...assignment },
            assignedOn?.accountUuid,
          ),
    );
    if (failed) toasts.error(NOT_SAVED);
    if (isBulk) selection.deselect(entries.map(({ id }) => id));
  }

  function edit(id: string): void {
    const entry = entryOf(id);
    if (!entry) return;
    if (entry.type === 'log') {
      open('edit', { item: { ...entry.log }, aiPrompt: inputs.promptFor(id) });
    } else open('edit', { item: { ...entry.event, _isCalendarEvent: true }, aiPrompt: null });
  }

  /** A suggestion's changes are stored by the dialog itself. */
  async function onSaved({ suggestionId, updates, day: editedOn }: SavedSuggestion): Promise<void> {
    const { item } = subjects.edit ?? {};
    if (item?.id !== suggestionId || !item._isCalendarEvent) return;
    const stored = edits.updateCalendarEventEdits(
      suggestionId,
      { ...updates },
      editedOn.accountUuid,
    );
    await orTell(stored, 'Edit failed', NOT_SAVED);
  }

  return {
    dialogs,
    /** Several rows, one after the other. */
    isChanging,
    merge: () => open('merge', inputs.selectedBlocks()),
    split,
    splitSelected: () => split(selection.selectedIds.value[0]),
    hideSelected,
    assignSelected: () =>
      open('project', { entries: selectedEntries(), isBulk: true, day: store.shownDay }),
    assign,
    edit,
    onSaved,

    pickProject(id: string): void {
      const entry = entryOf(id);
      if (!entry || !isOpen(entry)) return;
      open('project', { entries: [entry], isBulk: false, day: store.shownDay });
    },

    async hide(id: string): Promise<void> {
      const entry = entryOf(id);
      if (entry?.type !== 'calendar') return tell('discard-suggestion', id);
      const hidden = edits.discardCalendarEvent(entry.event.id);
      await orTell(hidden, 'Hide failed', "Couldn't hide this suggestion.");
    },

    async restore(id: string): Promise<void> {
      const entry = entryOf(id);
      if (entry?.type !== 'calendar') return tell('restore-suggestion', id);
      const restored = edits.restoreCalendarEvent(entry.event.id);
      await orTell(restored, 'Restore failed', "Couldn't restore this suggestion.");
    },

    fillGap({ startTime, endTime }: TimeRange): void {
      if (!startTime || endTime <= startTime) return;
      open('gap', drawnRange(startTime, endTime));
    },
    onGapLogged(logged: LoggedSuggestion): void {
      if (isIdSet(logged.timeLogId)) tell('logged', loggedItemOf(logged));
    },

    logAllReady(): void {
      const ready = inputs.ready();
      if (ready.length) open('log', ready);
    },
    async onBulkLogged(result: BulkLogResult): Promise<void> {
      await edits.reload();
      tell('bulk-log-done', result);
    },

    /** What the project dialog begins with. */
    projectStart() {
      const { entries = [], isBulk } = subjects.project ?? {};
      const [single] = isBulk ? [] : entries;
      const { projectId, projectName, taskId, taskName, billable } = single ? recordOf(single) : {};
      return {
        count: entries.length,
        initialProjectId: isIdSet(projectId) ? String(projectId) : '',
        initialProjectName: projectName ?? '',
        initialTask: isIdSet(taskId)
          ? { id: taskId, name: taskName ?? '', projectId: projectId ?? null }
          : null,
        initialBillable: billable ?? null,
      };
    },
  };
}

export type GridActions = ReturnType<typeof useGridActions>;
