import { isIdSet } from '@common/service/ids';
import {
  filterActions,
  filterPriorityChoices,
  personSuggestion,
  priorityFromBangs,
  stillMatching,
  suggestDates,
  suggestEstimate,
  tagSuggestion,
  type TriggerSuggestion,
} from '@common/tasks/subtask-suggestions';
import { findUniqueMatch, hasWord, removeWord } from '@common/tasks/subtask-line';
import { findSubtaskTrigger, type SubtaskTrigger } from '@common/tasks/subtask-triggers';
import { replaceToken, valuesOfSuggestion } from '@common/tasks/subtask-values';
import type { SubtaskDraft } from '@common/tasks/subtasks';
import { MAX_TAGS } from '@common/tasks/tags';
import type { LayerAnchor } from '@shared/kit/pickers/layer-dismissal';
import { createLatestOnly } from '@shared/page/latest-only';
import { computed, onScopeDispose, ref, shallowRef } from 'vue';
import { characterPlace } from './character-place';
import { lookupAssignees, lookupTags } from './lookups';
import { retype } from './retype';
import { NO_OWNER, type SubtaskScope } from './subtask-scope';

/** Milliseconds after the last key press, when the service is asked. */
const PAUSE = 150;

const NO_MATCH = { assignees: 'No one on this project matches', tags: 'No tags match' };
const NOT_LOADED = { assignees: "Couldn't load people", tags: "Couldn't load tags" };

const MODIFIERS = ['Shift', 'Control', 'Alt', 'AltGraph', 'Meta', 'CapsLock'];

interface TriggerHost {
  row: () => SubtaskDraft;
  /** The name's field. */
  field: () => HTMLInputElement | null;
  isEditable: () => boolean;
  scope: () => SubtaskScope;
  change: (values: Partial<SubtaskDraft>) => void;
  focusNote: () => void;
  pickFiles: () => void;
}

/** What Backspace brings back right after a suggestion was accepted. */
interface UndoRecord {
  values: Partial<SubtaskDraft>;
  caretBefore: number;
  textAfter: string;
  caretAfter: number;
}

/** The shortcuts of a subtask's name while it is typed: what is offered, accepted and taken back. */
export function useSubtaskTrigger(host: TriggerHost) {
  const trigger = shallowRef<SubtaskTrigger | null>(null);
  const suggestions = shallowRef<readonly TriggerSuggestion[]>([]);
  const highlighted = ref(0);
  const hint = ref('');
  const isLoading = ref(false);
  const anchor = shallowRef<LayerAnchor | null>(null);
  const isOpen = computed(
    () =>
      trigger.value !== null &&
      (suggestions.value.length > 0 || hint.value !== '' || isLoading.value),
  );

  const lookups = createLatestOnly();
  let pause: ReturnType<typeof setTimeout> | undefined;
  /** Escape closed the popover here; it stays closed until the word or the caret changes. */
  let dismissed: { caret: number; token: string } | null = null;
  let undoRecord: UndoRecord | null = null;

  function stopLookup(): void {
    clearTimeout(pause);
    lookups.cancel();
    isLoading.value = false;
  }

  function close(): void {
    stopLookup();
    trigger.value = null;
    show([]);
  }

  function show(found: readonly TriggerSuggestion[], text = '', position = 0): void {
    suggestions.value = found;
    hint.value = text;
    highlight(position);
  }

  function highlight(position: number): void {
    highlighted.value = Math.max(0, Math.min(position, suggestions.value.length - 1));
  }

  /** Looks for a shortcut at the caret and offers what it can mean. */
  function look(): void {
    const field = host.field();
    if (!field || !host.isEditable()) return close();
    const caret = field.selectionStart ?? field.value.length;
    const found = findSubtaskTrigger(field.value, caret);
    if (!found) {
      dismissed = null;
      return close();
    }
    const { kind, matchedText: token } = found;
    if (dismissed?.caret === caret && dismissed.token === token) return;
    dismissed = null;
    const before = trigger.value;
    trigger.value = found;
    const start = caret - found.lengthBefore;
    anchor.value = { getBoundingClientRect: () => characterPlace(field, start) };
    if (before?.kind !== kind || before.matchedText !== token) offer(found, before?.kind === kind);
  }

  function offer({ kind, matchedText: token }: SubtaskTrigger, isSameKind: boolean): void {
    stopLookup();
    if (kind === 'assignees' || kind === 'tags') {
      const stillThere = isSameKind ? stillMatching(suggestions.value, token) : [];
      show(stillThere, stillThere.length ? hint.value : '');
      return search(kind, token.slice(1));
    }
    if (kind === 'dates') {
      const { dateFormat } = host.scope();
      return show(suggestDates(token, { dateFormat }), 'Or type a date');
    }
    if (kind === 'estimate') {
      const found = suggestEstimate(token);
      return show(found, found.length ? '' : 'Type a time, like 1h30 or 45m');
    }
    if (kind === 'priority') {
      const { choices, highlighted: position } = filterPriorityChoices(token);
      show(choices, '', position);
    } else {
      show(filterActions(token, host.scope().canAttach ?? false));
    }
    if (!suggestions.value.length) close();
  }

  function search(kind: 'assignees' | 'tags', searchTerm: string): void {
    const isLatest = lookups.start();
    isLoading.value = true;
    pause = setTimeout(async () => {
      let found: TriggerSuggestion[] = [];
      let text = '';
      try {
        const answer = await ask(kind, searchTerm);
        found = answer ?? [];
        if (!answer) text = 'Choose a project first';
        else if (!answer.length) text = NO_MATCH[kind];
      } catch {
        text = NOT_LOADED[kind];
      }
      if (!isLatest()) return;
      isLoading.value = false;
      // Somebody who has moved on to an entry means that one, wherever the answer lists it.
      const meant = highlighted.value ? suggestions.value[highlighted.value]?.id : undefined;
      show(
        found,
        text,
        found.findIndex(({ id }) => id === meant),
      );
    }, PAUSE);
  }

  /** Null without anybody to ask. */
  async function ask(
    kind: 'assignees' | 'tags',
    searchTerm: string,
  ): Promise<TriggerSuggestion[] | null> {
    const { clientFor, projectId = null, ...scope } = host.scope();
    const client = clientFor?.();
    if (!client || !isIdSet(projectId)) return null;
    if (kind === 'tags') {
      return (await lookupTags(client, { projectId, searchTerm })).map(tagSuggestion);
    }
    const { assigneeItemType: itemType = 'project', assigneeItemId: itemId = projectId } = scope;
    const people = await lookupAssignees(client, { itemType, itemId, searchTerm });
    return people.map(personSuggestion);
  }

  /** Who goes on doesn't wait for the list: a name that can only mean one is taken all the same. */
  function leave(): void {
    const { lookups = NO_OWNER } = host.scope();
    const { kind, matchedText: word } = trigger.value ?? {};
    if (word && (kind === 'assignees' || kind === 'tags')) {
      const known = isLoading.value ? ask(kind, word.slice(1)) : Promise.resolve(suggestions.value);
      void lookups.waitFor(settle(word, known));
    }
    close();
  }

  async function settle(
    word: string,
    answer: Promise<readonly TriggerSuggestion[] | null>,
  ): Promise<void> {
    const { projectId, lookups = NO_OWNER } = host.scope();
    const found = await answer;
    const match = findUniqueMatch(word, found ?? [], ({ name }) => name);
    const row = host.row();
    const isMeant = row.status === 'draft' && host.scope().projectId === projectId;
    if (!match || !isMeant || !hasWord(row.content, word)) return;
    const values = valuesOfSuggestion(row, match);
    if (!values) return;
    lookups.fillIn(() => host.change({ ...values, content: removeWord(row.content, word) }));
  }

  function write(text: string, caret: number, values: Partial<SubtaskDraft>): void {
    const field = host.field();
    if (!field) return;
    retype(field, text);
    field.setSelectionRange(caret, caret);
    host.change({ ...values, content: text });
  }

  function accept(position: number): void {
    const field = host.field();
    const suggestion = suggestions.value[position];
    if (!field || !suggestion) return close();
    const caret = field.selectionStart ?? field.value.length;
    const found = findSubtaskTrigger(field.value, caret);
    if (found?.kind !== suggestion.kind) return close();

    const row = host.row();
    const values = valuesOfSuggestion(row, suggestion);
    if (!values) {
      stopLookup();
      return show([], `A subtask can have up to ${MAX_TAGS} tags`);
    }

    const isAction = suggestion.kind === 'actions';
    const replacement = isAction ? suggestion.key : '';
    const after = replaceToken(field.value, caret, found.lengthBefore, replacement);
    const earlier = { ...earlierValues(row, values), content: field.value };
    write(after.text, after.caret, values);
    close();
    if (!isAction) {
      undoRecord = {
        values: earlier,
        caretBefore: caret,
        textAfter: after.text,
        caretAfter: after.caret,
      };
      return;
    }
    if (suggestion.id === 'description') host.focusNote();
    else if (suggestion.id === 'attachFiles') host.pickFiles();
    else look();
  }

  function undo({ values, caretBefore }: UndoRecord): void {
    undoRecord = null;
    write(values.content ?? '', caretBefore, values);
    dismissed = null;
    look();
  }

  /** Whether the shortcuts took a key that was pressed in the name. */
  function takesKey(event: KeyboardEvent): boolean {
    const { key, ctrlKey, metaKey } = event;
    const record = undoRecord;
    if (record && key === 'Backspace' && !ctrlKey && !metaKey && isRightAfter(record)) {
      undo(record);
      return true;
    }
    if (!MODIFIERS.includes(key)) undoRecord = null;
    // The key that sends the form.
    if (key === 'Enter' && (ctrlKey || metaKey)) leave();
    return isOpen.value && takesKeyWhileOpen(event);
  }

  function isRightAfter({ textAfter, caretAfter }: UndoRecord): boolean {
    const field = host.field();
    return (
      field?.value === textAfter &&
      field.selectionStart === caretAfter &&
      field.selectionEnd === caretAfter
    );
  }

  function takesKeyWhileOpen(event: KeyboardEvent): boolean {
    const { key, ctrlKey, metaKey, shiftKey, altKey } = event;
    const count = suggestions.value.length;
    if (key === 'Escape') {
      dismiss();
      return true;
    }
    const isPlain = !ctrlKey && !metaKey && !shiftKey && !altKey;
    const isLeaving = (key === 'Enter' || key === 'Tab') && isPlain;
    if (!count) {
      if (isLeaving && isLoading.value) leave();
      return false;
    }
    if (key === 'ArrowDown' || key === 'ArrowUp') {
      const step = key === 'ArrowDown' ? 1 : count - 1;
      highlight((highlighted.value + step) % count);
      return true;
    }
    const isAccepting = isLeaving || (key === ' ' && isBangsAlone());
    const position = isAccepting ? highlighted.value : actionOf(event);
    if (position < 0) return false;
    accept(position);
    return true;
  }

  function dismiss(): void {
    const field = host.field();
    if (field && trigger.value) {
      const caret = field.selectionStart ?? field.value.length;
      dismissed = { caret, token: trigger.value.matchedText };
    }
    close();
  }

  const isBangsAlone = () =>
    trigger.value?.kind === 'priority' && priorityFromBangs(trigger.value.matchedText) !== null;

  /** Position of the listed action that a key stands for. On some keyboards the key needs AltGr. */
  function actionOf(event: KeyboardEvent): number {
    const isCommand = event.metaKey || (event.ctrlKey && !event.getModifierState('AltGraph'));
    if (trigger.value?.kind !== 'actions' || isCommand) return -1;
    return suggestions.value.findIndex((one) => one.kind === 'actions' && one.key === event.key);
  }

  onScopeDispose(stopLookup);

  return {
    trigger,
    suggestions,
    highlighted,
    hint,
    isLoading,
    anchor,
    isOpen,
    /** The name was edited. */
    edited() {
      undoRecord = null;
      look();
    },
    look,
    leave,
    close,
    highlight,
    accept,
    takesKey,
  };
}

function earlierValues(row: SubtaskDraft, changed: Partial<SubtaskDraft>): Partial<SubtaskDraft> {
  const names = Object.keys(changed) as (keyof SubtaskDraft)[];
  return Object.fromEntries(names.map((name) => [name, row[name]]));
}
