import { useAccountStore } from '@shared/accounts/account-store';
import { useSettingsStore } from '@shared/settings/settings-store';
import { createTestBridge } from '@shared/testing/bridge';
import { accountRecord } from '@shared/testing/records';
import { mount } from '@vue/test-utils';
import { createPinia, setActivePinia } from 'pinia';
import { beforeEach, expect, it, vi } from 'vitest';
import { defineComponent, h, nextTick, ref } from 'vue';
import { readBillableDefault, readLastProjectId, rememberLastProjectId } from './logging-defaults';
import { useAutosizeTextarea } from './useAutosizeTextarea';
import { useSuggestionMinutes } from './useSuggestionMinutes';
import { useSummaryUndo } from './useSummaryUndo';
import { useTaskSelectedWhileOpen } from './useTaskSelectedWhileOpen';

beforeEach(() => {
  localStorage.clear();
  createTestBridge();
  setActivePinia(createPinia());
});

it('remembers the last project of each account', () => {
  const accounts = useAccountStore();
  rememberLastProjectId(1);
  expect(readLastProjectId()).toBe('');

  accounts.setCurrentAccount(accountRecord('a'), true);
  rememberLastProjectId(7);
  for (const none of [0, '0', '', null, undefined]) rememberLastProjectId(none);
  expect(readLastProjectId()).toBe('7');

  accounts.setCurrentAccount(accountRecord('b'), true);
  expect(readLastProjectId()).toBe('');
});

it('shares with the other log forms whether the last log was billable', () => {
  expect(readBillableDefault()).toBe(false);
  localStorage.setItem('billable', 'TRUE');
  expect(readBillableDefault()).toBe(false);
  localStorage.setItem('billable', 'true');
  expect(readBillableDefault()).toBe(true);
});

it('does without a storage that fails', () => {
  useAccountStore().setCurrentAccount(accountRecord('a'), true);
  const refuse = () => {
    throw new Error('full');
  };
  vi.stubGlobal('localStorage', { getItem: refuse, setItem: refuse, clear() {} });
  rememberLastProjectId(7);
  expect([readLastProjectId(), readBillableDefault()]).toEqual(['', false]);
  vi.unstubAllGlobals();
});

interface Minutes {
  duration?: number;
  editedDuration?: number;
}

it.each<[Minutes, step: number, expected: number]>([
  [{ duration: 7 }, 0, 7],
  [{ duration: 7 }, 15, 15],
  [{ duration: 31 }, 15, 45],
  [{ duration: 30 }, 15, 30],
  [{ duration: 60, editedDuration: 20 }, 0, 20],
  [{}, 0, 1],
  [{}, 15, 15],
])('logs %j with steps of %i as %i minutes', ({ duration, editedDuration }, step, expected) => {
  useSettingsStore().roundTimeToNearest = step;
  const toMs = (minutes?: number) => minutes && minutes * 60_000;
  const item = { duration: toMs(duration), editedDuration: toMs(editedDuration) };
  expect(useSuggestionMinutes().suggestionMinutes(item)).toBe(expected);
});

it('takes a summary back as long as the field still says it', () => {
  const text = ref('mine');
  const summary = useSummaryUndo(text);
  summary.replace('mine');
  expect(summary.canUndo.value).toBe(false);
  summary.replace('its');
  text.value += '!';
  summary.undo();
  expect([text.value, summary.canUndo.value]).toEqual(['its!', false]);
  text.value = 'its';
  summary.undo();
  expect([text.value, summary.canUndo.value]).toEqual(['mine', false]);

  summary.replace('its');
  summary.forget();
  expect(summary.canUndo.value).toBe(false);
});

it('hands chosen tasks to an open dialog only, each once', () => {
  const { emit } = createTestBridge();
  const isOpen = ref(false);
  const take = vi.fn();
  const dialog = mount({
    setup: () => useTaskSelectedWhileOpen(() => isOpen.value, take),
    render: () => null,
  });
  const task = { id: 1, content: 'Plan' };
  emit('task-selected', task);
  isOpen.value = true;
  emit('task-selected', task);
  isOpen.value = false;
  emit('task-selected', task);
  isOpen.value = true;
  dialog.unmount();
  emit('task-selected', task);
  expect(take.mock.calls).toEqual([[task]]);
});

it('grows a text field with its text up to eight lines', async () => {
  const text = ref('one');
  const field = ref<HTMLTextAreaElement | null>(null);
  const lineHeight = 20;
  vi.spyOn(HTMLTextAreaElement.prototype, 'scrollHeight', 'get').mockImplementation(
    () => text.value.split('\n').length * lineHeight + 10,
  );
  const style = 'line-height: 20px; padding: 5px 0; border: 1px solid; box-sizing: border-box';
  mount(
    defineComponent(() => {
      useAutosizeTextarea(field, () => text.value);
      return () => h('textarea', { ref: field, style });
    }),
    { attachTo: document.body },
  );
  const look = async (lines: number) => {
    text.value = Array.from({ length: lines }, () => 'line').join('\n');
    await nextTick();
    await nextTick();
    return [field.value?.style.height, field.value?.style.overflowY];
  };
  expect(await look(2)).toEqual(['52px', 'hidden']);
  expect(await look(8)).toEqual(['172px', 'hidden']);
  expect(await look(9)).toEqual(['172px', 'auto']);
  expect(await look(1)).toEqual(['32px', 'hidden']);
  vi.restoreAllMocks();
});
