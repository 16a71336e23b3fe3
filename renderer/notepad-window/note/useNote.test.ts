import type { NoteLoadResult } from '@common/notepad/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { createTestBridge } from '@shared/testing/bridge';
import { accountRecord } from '@shared/testing/records';
import { flushPromises } from '@vue/test-utils';
import { createPinia, setActivePinia } from 'pinia';
import { afterEach, expect, it, vi } from 'vitest';
import { effectScope } from 'vue';
import { useNote } from './useNote';

afterEach(() => vi.useRealTimers());

it('saves while somebody types without a pause', async () => {
  vi.useFakeTimers();
  setActivePinia(createPinia());
  const { desktop } = createTestBridge({
    loadNotepad: async () => ({ content: '' }),
    saveNotepad: async () => ({ success: true }),
  });
  useAccountStore().currentAccount = accountRecord('a');
  const scope = effectScope();
  const note = scope.run(() => useNote({ onLeave: () => {}, onLoaded: () => {} }));
  await note?.loadNote();
  for (let letter = 1; letter <= 60; letter += 1) {
    note?.edit('x'.repeat(letter));
    await vi.advanceTimersByTimeAsync(200);
  }
  const saved = desktop.saveNotepad.mock.calls.map(([{ content }]) => content.length);
  expect(saved).toEqual([25, 50]);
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
  const note = scope.run(() => useNote({ onLeave: () => {}, onLoaded: () => {} }));
  await note?.loadNote();

  note?.edit('New');
  accounts.currentAccount = accountRecord('b');
  await flushPromises();
  expect(note?.loadError.value).toBe('unreadable');
  expect(desktop.saveNotepad.mock.calls).toEqual([[{ content: 'New', accountName: 'a' }]]);
  expect(await note?.saveEverything()).toBe(true);
  scope.stop();
});
