import type { NoteLoadResult } from '@common/notepad/records';
import type { Outcome } from '@common/shell/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { createTestBridge } from '@shared/testing/bridge';
import { accountRecord } from '@shared/testing/records';
import { flushPromises } from '@vue/test-utils';
import { createPinia, setActivePinia } from 'pinia';
import { afterEach, expect, it, vi } from 'vitest';
import { effectScope } from 'vue';
import { useNote } from './useNote';

afterEach(() => vi.useRealTimers());

async function openNote(saveNotepad: () => Promise<Outcome>) {
  vi.useFakeTimers();
  setActivePinia(createPinia());
  const { desktop } = createTestBridge({
    loadNotepad: async () => ({ content: '' }),
    saveNotepad,
  });
  useAccountStore().currentAccount = accountRecord('a');
  const scope = effectScope();
  const note = scope.run(() =>
    useNote({ onLeave: () => {}, onSave: () => {}, onLoaded: () => {} }),
  );
  await note?.loadNote();
  return { desktop, scope, note };
}

it('saves the first letter at once, and then while somebody types without a pause', async () => {
  const { desktop, scope, note } = await openNote(async () => ({ success: true }));
  for (let letter = 1; letter <= 25; letter += 1) {
    note?.edit('x'.repeat(letter));
    await vi.advanceTimersByTimeAsync(200);
  }
  const saved = desktop.saveNotepad.mock.calls.map(([{ content }]) => content.length);
  expect(saved).toEqual([1, 10, 20]);
  scope.stop();
});

it('asks a disk that refused again', async () => {
  let isFull = true;
  const { desktop, scope, note } = await openNote(async () =>
    isFull ? { success: false, error: 'ENOSPC' } : { success: true },
  );
  note?.edit('New');
  await vi.advanceTimersByTimeAsync(4000);
  expect([note?.hasSaveFailed.value, note?.lastSaved.value]).toEqual([true, null]);
  isFull = false;
  await vi.advanceTimersByTimeAsync(2000);
  expect(note?.hasSaveFailed.value).toBe(false);
  expect(note?.lastSaved.value).toBeInstanceOf(Date);
  const saves = desktop.saveNotepad.mock.calls.length;
  await vi.advanceTimersByTimeAsync(60_000);
  expect(desktop.saveNotepad).toHaveBeenCalledTimes(saves);
  scope.stop();
});

it('has nothing left to save when the note of the next account can not be opened', async () => {
  setActivePinia(createPinia());
  const { desktop } = createTestBridge({
    loadNotepad: async ({ accountName }): Promise<NoteLoadResult> =>
      accountName === 'a' ? { content: 'Old' } : { error: 'unreadable', code: 'NUL_BYTES' },
    saveNotepad: async () => ({ success: true }),
  });
  const accounts = useAccountStore();
  accounts.currentAccount = accountRecord('a');
  const scope = effectScope();
  const note = scope.run(() =>
    useNote({ onLeave: () => {}, onSave: () => {}, onLoaded: () => {} }),
  );
  await note?.loadNote();

  note?.edit('New');
  await note?.saveNote();
  accounts.currentAccount = accountRecord('b');
  await flushPromises();
  expect(note?.lastSaved.value).toBe(null);
  expect(note?.loadError.value).toBe('unreadable');
  const saves = desktop.saveNotepad.mock.calls.map(([{ accountName, content }]) =>
    [accountName, content].join(),
  );
  expect([...new Set(saves)]).toEqual(['a,New']);
  expect(await note?.saveEverything()).toBe(true);
  scope.stop();
});
