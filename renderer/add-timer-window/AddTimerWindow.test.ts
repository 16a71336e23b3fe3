import type { SelectedTask } from '@common/tasks/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { useAlert } from '@shared/page/useAlert';
import { createTestBridge } from '@shared/testing/bridge';
import { accountRecord, jsonReply } from '@shared/testing/records';
import { flushPromises, mount } from '@vue/test-utils';
import { createPinia, setActivePinia } from 'pinia';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import AddTimerWindow from './AddTimerWindow.vue';

const task: SelectedTask = { id: 3, content: 'Review', 'project-id': 2, accountUuid: 'a' };

function openWindow(status = 200) {
  setActivePinia(createPinia());
  const bridge = createTestBridge({
    apiRequest: async () => jsonReply({ timer: { id: 77 } }, status),
  });
  useAccountStore().accounts = [accountRecord('a')];
  const existingTimers = [{ _id: '9', taskId: '4', isSynced: false }];
  const page = mount(AddTimerWindow, {
    props: { data: { accountUuid: 'a', existingTimers, websocketAuthenticated: false } },
    attachTo: document.body,
  });
  const submit = async () => {
    await page.find('form').trigger('submit');
    await flushPromises();
  };
  const result = () => bridge.desktop.addTimerWindowResult.mock.lastCall?.[0];
  return { ...bridge, page, submit, result };
}

beforeEach(() => vi.spyOn(console, 'error').mockImplementation(() => {}));
afterEach(() => {
  useAlert().closeAlert();
  vi.restoreAllMocks();
});

it('hands back a timer that the service has started', async () => {
  const { page, emit, submit, result, desktop } = openWindow();
  await submit();
  emit('task-selected', { ...task, accountUuid: 'b' });
  expect([result(), page.text().includes('Select...')]).toEqual([undefined, true]);
  emit('task-selected', task);
  await flushPromises();
  await page.findAll('input[type="checkbox"]').at(1)?.setValue(true);
  expect(page.text()).toContain("Not connected to Lumivane's live updates right now.");
  await submit();
  // The Timer window may be pressed meanwhile.
  const [[creation] = []] = desktop.broadcastTimerCreation.mock.calls;
  expect(creation).toMatchObject({ isUnderWay: true });
  expect(result()).toMatchObject({
    timer: { name: 'Review', taskId: 3, uuid: 'a', isSynced: true, lumivaneTimerId: 77 },
    startedOnLumivane: true,
    creation,
  });
});

it('keeps the form when the service refuses, and names the timer that a task has', async () => {
  const { page, emit, submit, result, desktop } = openWindow(500);
  emit('task-selected', task);
  await flushPromises();
  await page.findAll('input[type="checkbox"]').at(1)?.setValue(true);
  await page.find('form').trigger('submit');
  expect(page.text()).toContain('Adding…');
  // Nobody would hear the service's answer in a closed window, and the text would be gone.
  const close = new Event('beforeunload', { cancelable: true });
  window.dispatchEvent(close);
  await page.get('[aria-label="Close"]').trigger('click');
  expect(close.defaultPrevented).toBe(true);
  expect(desktop.closeAddTimerWindow).not.toHaveBeenCalled();
  await flushPromises();
  expect(useAlert().alertState.message).toMatch(/^Couldn't create the timer on Lumivane/);
  useAlert().handleConfirm();
  emit('task-selected', { ...task, id: 4 });
  await flushPromises();
  await submit();
  useAlert().handleConfirm();
  await flushPromises();
  expect(result()).toEqual({ existingTimerId: '9' });
});

it('closes with Escape only while nothing is filled in', async () => {
  const { page, desktop } = openWindow();
  const escape = () => window.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }));
  await page.find('input').setValue('D');
  escape();
  expect(desktop.closeAddTimerWindow).not.toHaveBeenCalled();
  await page.find('input').setValue('');
  escape();
  expect(desktop.closeAddTimerWindow).toHaveBeenCalledOnce();
});
