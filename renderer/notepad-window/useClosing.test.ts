import type { Outcome } from '@common/shell/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { createTestBridge } from '@shared/testing/bridge';
import { accountRecord } from '@shared/testing/records';
import { flushPromises } from '@vue/test-utils';
import { createPinia, setActivePinia } from 'pinia';
import { expect, it } from 'vitest';
import { effectScope, ref } from 'vue';
import { useNote } from './note/useNote';
import { useClosing } from './useClosing';

it('stays for who writes on while a slow disk saves', async () => {
  setActivePinia(createPinia());
  const saves: ((outcome: Outcome) => void)[] = [];
  const { desktop } = createTestBridge({
    loadNotepad: async () => ({ content: '' }),
    saveNotepad: () => new Promise((resolve) => saves.push(resolve)),
  });
  useAccountStore().currentAccount = accountRecord('a');
  const endSaves = async (): Promise<void> => {
    for (const end of saves.splice(0)) end({ success: true });
    await flushPromises();
  };
  const scope = effectScope();
  await scope.run(async () => {
    const note = useNote({ onLeave: () => {}, onSave: () => {}, onLoaded: () => {} });
    const [isExporting, isUploading] = [ref(false), ref(false)];
    const { close } = useClosing({ note, isExporting, isUploading, onClose: () => {} });
    await note.loadNote();
    note.edit('Call');
    void close();
    await flushPromises();
    window.dispatchEvent(new Event('beforeinput'));
    await endSaves();
    expect(desktop.closeNotepadWindow).not.toHaveBeenCalled();

    void close();
    await flushPromises();
    await endSaves();
    expect(desktop.closeNotepadWindow).toHaveBeenCalledOnce();
  });
  scope.stop();
});
