import type { SettingsRecord } from '@common/settings/records';
import { useSettingsStore } from '@shared/settings/settings-store';
import { createTestBridge } from '@shared/testing/bridge';
import { flushPromises, mount } from '@vue/test-utils';
import { createPinia, setActivePinia } from 'pinia';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import SettingsWindow from './SettingsWindow.vue';

let stored: SettingsRecord;

const alert = () => document.querySelector('[role="alertdialog"][aria-modal]')?.textContent ?? '';

async function openWindow() {
  stored = { _id: 's', theme: 'light', startOnLaunch: false, tabNameOrder: 'project-first' };
  const bridge = createTestBridge({
    dbGetSettings: async () => ({ ...stored }),
    dbSaveSettings: async (save) => Object.assign(stored, save),
    setAutoLaunch: async () => ({ success: true }),
    setAppSelection: async () => ({ success: true }),
    relaunchApp: async () => ({ relaunched: false, reason: 'update-downloading' }),
    aiGetState: async () => ({ policy: 'on', enabled: true, accounts: {} }),
  });
  const pinia = createPinia();
  setActivePinia(pinia);
  await useSettingsStore().loadSettings();
  const page = mount(SettingsWindow, {
    props: { facts: { flags: {}, shortcuts: {} } },
    attachTo: document.body,
    global: { plugins: [pinia] },
  });
  const control = (name: string) => {
    const label = page.findAll('label').find((label) => label.text() === name);
    return page.get(`[id="${label?.attributes('for')}"]`);
  };
  const isOn = (name: string) => control(name).attributes('aria-checked') === 'true';
  const press = async (name: string) => {
    await page
      .findAll('button')
      .find((button) => button.text() === name)
      ?.trigger('click');
    await flushPromises();
  };
  return { ...bridge, page, control, isOn, press };
}

beforeEach(() => vi.spyOn(console, 'error').mockImplementation(() => {}));
afterEach(() => vi.restoreAllMocks());

it('stores a change at once and says so', async () => {
  const { page, control } = await openWindow();
  await control('AI features').trigger('click');
  await flushPromises();
  expect(stored.aiFeaturesEnabled).toBe(false);
  expect(page.get('[role="status"]').text()).toBe('Saved');
});

it('puts a refused change back, but never over a later one', async () => {
  const { desktop, page, control, isOn } = await openWindow();
  let refuse = (_error: Error): void => {};
  desktop.dbSaveSettings.mockImplementationOnce(
    () => new Promise((_resolve, reject) => (refuse = reject)),
  );
  await control('AI features').trigger('click');
  refuse(new Error('disk'));
  await flushPromises();
  expect(isOn('AI features')).toBe(true);
  expect(page.get('[role="status"]').text()).toBe("Couldn't save that change");

  desktop.dbSaveSettings.mockImplementationOnce(
    () => new Promise((_resolve, reject) => (refuse = reject)),
  );
  await page.get('input[value="dark"]').trigger('change');
  await page.get('input[value="auto"]').trigger('change');
  refuse(new Error('disk'));
  await flushPromises();
  expect(stored.theme).toBe('auto');
  expect(useSettingsStore().theme).toBe('auto');
  expect(page.get<HTMLInputElement>('input[value="auto"]').element.checked).toBe(true);
});

it('leaves the start at launch as the system has it when the system refuses', async () => {
  const { desktop, control, isOn } = await openWindow();
  desktop.setAutoLaunch.mockResolvedValue({ success: false, error: 'no' });
  await control('Start on system launch').trigger('click');
  await flushPromises();
  expect(alert()).toContain('Your system may have refused the change.');
  document.querySelector<HTMLElement>('[role="alertdialog"] button')?.click();
  expect([isOn('Start on system launch'), stored.startOnLaunch]).toEqual([false, false]);
});

it('follows the last of two quick presses when the system takes its time', async () => {
  const { desktop, page, control, isOn } = await openWindow();
  const answers: (() => void)[] = [];
  desktop.setAutoLaunch.mockImplementation(
    () => new Promise((resolve) => answers.push(() => resolve({ success: true }))),
  );
  await control('Start on system launch').trigger('click');
  await page.get('input[value="dark"]').trigger('change');
  await flushPromises();
  expect(isOn('Start on system launch')).toBe(true);
  await control('Start on system launch').trigger('click');
  await flushPromises();
  expect(desktop.setAutoLaunch.mock.calls).toEqual([[true]]);
  answers[0]?.();
  await flushPromises();
  expect(isOn('Start on system launch')).toBe(false);
  answers[1]?.();
  await flushPromises();
  expect(desktop.setAutoLaunch).toHaveBeenLastCalledWith(false);
  expect([isOn('Start on system launch'), stored.startOnLaunch]).toEqual([false, false]);
});

it('puts a half-typed number right when its field is left, not while another window is looked at', async () => {
  const { page, control } = await openWindow();
  await page.get('#settings-tab-timeTracking').trigger('click');
  const target = await vi.waitFor(() => control('Daily target'));
  const field = target.element as HTMLInputElement;
  field.focus();
  await target.setValue('');
  await target.trigger('focusout');
  await flushPromises();
  expect([field.value, page.text()]).toEqual(['', expect.stringContaining('Enter between 0.5')]);
  field.blur();
  await flushPromises();
  expect(field.value).toBe('7.5');
});

it('adds what was typed for a list when its field is left, and before the window closes', async () => {
  const { desktop, page } = await openWindow();
  await page.get('#settings-tab-timeAssistant').trigger('click');
  const type = async (label: string, text: string) => {
    const field = await vi.waitFor(() => page.get<HTMLInputElement>(`[aria-label="${label}"]`));
    field.element.focus();
    await field.setValue(text);
    return field;
  };
  const site = await type('Website to block', 'bank');
  // The person looks the rest up in another window.
  await site.trigger('focusout');
  await site.setValue('bank.de');
  site.element.blur();
  await flushPromises();
  expect(stored.timeAssistantBlockedSites).toEqual(['bank.de']);

  const atClosing: unknown[] = [];
  desktop.closeSettingsWindow.mockImplementation(() => {
    atClosing.push([...(stored.timeAssistantBlockedApps ?? [])]);
  });
  await type('Website to block', 'a');
  await type('App name to block', 'Chess');
  window.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }));
  await flushPromises();
  await type('App name to block', 'Mail');
  // By the system's own key, and then by the app.
  const mayClose = () => window.dispatchEvent(new Event('beforeunload', { cancelable: true }));
  expect([mayClose(), mayClose()]).toEqual([false, true]);
  await flushPromises();
  expect(atClosing).toEqual([['Chess'], ['Chess', 'Mail']]);
  expect(stored.timeAssistantBlockedSites).toEqual(['bank.de']);
});

it('asks before the choice of apps counts, and keeps one of them on', async () => {
  const { desktop, control, isOn, page, press } = await openWindow();
  await control('Document Editor').trigger('click');
  expect(page.text()).toContain('Edit File links on Lumivane will not open in this app.');
  expect(page.get('[role="alertdialog"]').text()).toContain('Switch to Lumivane and the Timer?');
  await press('Cancel');
  expect(isOn('Document Editor')).toBe(true);
  expect(desktop.setAppSelection).not.toHaveBeenCalled();

  await control('Document Editor').trigger('click');
  await control('Timer').trigger('click');
  expect(control('Lumivane').attributes('disabled')).toBeDefined();
  await press('Restart now');
  expect(desktop.setAppSelection.mock.calls).toEqual([
    [{ lumivane: true, timer: false, documentEditor: false }],
  ]);
  expect(page.text()).toContain('An update is downloading, so the restart is on hold.');

  desktop.relaunchApp.mockResolvedValue({ relaunched: false, reason: 'kept-open' });
  await control('Timer').trigger('click');
  await press('Restart now');
  expect(page.text()).toContain('Saved. The restart is on hold. This takes effect');
  await control('Timer').trigger('click');
  await press('Restart now');

  desktop.setAppSelection.mockResolvedValue({ success: false, error: 'disk' });
  await control('Timer').trigger('click');
  await press('Restart now');
  expect(isOn('Timer')).toBe(false);
  expect(alert()).toContain("Couldn't save your choice of apps. Try again.");
});

it('moves through the tabs by keyboard, round at their ends', async () => {
  const { page } = await openWindow();
  const selected = () => page.get('[aria-selected="true"]').text();
  const key = (key: string) => page.get('[role="tablist"]').trigger('keydown', { key });
  await key('ArrowDown');
  expect(selected()).toBe('Timer');
  await key('End');
  expect(selected()).toBe('About & updates');
  await key('ArrowRight');
  expect(selected()).toBe('General');
  expect(document.activeElement?.textContent).toContain('General');
});
