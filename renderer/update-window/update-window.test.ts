import type { UpdateOffer } from '@common/updates/records';
import { useSettingsStore } from '@shared/settings/settings-store';
import { createTestBridge } from '@shared/testing/bridge';
import { flushPromises, mount } from '@vue/test-utils';
import { createPinia } from 'pinia';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { updateErrorText } from './error-text';
import UpdateWindow from './UpdateWindow.vue';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

const OFFER: UpdateOffer = {
  version: '3.2.0',
  releaseNotes: null,
  downloaded: false,
  history: null,
  hideChangelog: false,
};
const entry = (version: string, body: string) => ({
  version,
  body,
  name: '',
  date: '',
  prerelease: false,
});

async function openWindow(offer: UpdateOffer | null, overrides = {}, settings = {}) {
  const bridge = createTestBridge({
    getUpdateInfo: async () => offer,
    getReleases: async () => [entry('3.2.0', 'Shipped notes')],
    downloadUpdate: async () => ({ success: true }),
    cancelUpdateDownload: async () => ({ success: true }),
    ...overrides,
  });
  const pinia = createPinia();
  useSettingsStore(pinia).$patch(settings);
  const page = mount(UpdateWindow, { global: { plugins: [pinia] } });
  await flushPromises();
  const press = async (name: string) => {
    await page
      .findAll('button')
      .find((button) => button.text() === name)
      ?.trigger('click');
    await flushPromises();
  };
  return { ...bridge, page, press };
}

it('shows what changed in each release, or what the app knows of the offered one', async () => {
  const history = [entry('3.2.0', 'New'), entry('3.1.10', 'Old'), entry('3.1.9', '')];
  const { page } = await openWindow({ ...OFFER, history });
  expect(page.get('.notes').text()).toBe('v3.2.0Newv3.1.10Old');
  expect((await openWindow(OFFER)).page.get('.notes').text()).toBe('Shipped notes');
  const hidden = await openWindow({ ...OFFER, hideChangelog: true });
  expect(hidden.page.find('.notes').exists()).toBe(false);

  const found = await openWindow(null, {}, { hideChangelog: true });
  found.emit('update-available', { ...OFFER, history });
  await flushPromises();
  expect(found.page.text()).toContain('v3.2.0');
  expect(found.page.find('.notes').exists()).toBe(false);
});

it('downloads, can be cancelled, and restarts into the new version', async () => {
  const { desktop, page, press, emit } = await openWindow(OFFER);
  const progress = { percent: 40, bytesPerSecond: 1, transferred: 1, total: 2 };
  await press('Update now');
  emit('update-download-progress', progress);
  await flushPromises();
  // A check that began before finds the same version again.
  emit('update-available', { ...OFFER });
  await flushPromises();
  expect(page.text()).toContain('40% · installs when you quit');
  await press('Cancel download');
  emit('update-download-progress', progress);
  await flushPromises();
  expect(page.text()).toContain('Download cancelled. Nothing was installed.');

  await press('Update now');
  emit('update-downloaded', { version: '3.2.0' });
  await flushPromises();
  expect(page.text()).toContain('Update downloaded. Restarting…');
  expect(desktop.installUpdate).not.toHaveBeenCalled();
  desktop.installUpdate.mockResolvedValue(false);
  await vi.advanceTimersByTimeAsync(1500);
  expect(desktop.installUpdate).toHaveBeenCalledOnce();
  expect(page.text()).toContain('The restart is on hold.v3.2.0 It will install when you quit.');
});

it('doesn’t restart when the download ends while it is being cancelled', async () => {
  let answer: (result: { success: false; error: string }) => void = () => {};
  const cancelUpdateDownload = () => new Promise((resolve) => (answer = resolve));
  const { desktop, page, press, emit } = await openWindow(OFFER, { cancelUpdateDownload });
  await press('Update now');
  await press('Cancel download');
  emit('update-downloaded', { version: '3.2.0' });
  answer({ success: false, error: 'No download is running' });
  await vi.advanceTimersByTimeAsync(1500);
  expect(page.text()).toContain("Couldn't cancel the download.");
  expect(page.text()).toContain('It will install when you quit.');
  expect(desktop.installUpdate).not.toHaveBeenCalled();
});

it('checks by itself when nothing is on offer, and says when that takes too long', async () => {
  const checkForUpdates = vi.fn(() => new Promise<never>(() => {}));
  const { page, press } = await openWindow(null, { checkForUpdates });
  expect(page.text()).toContain('Checking for updates…');
  vi.advanceTimersByTime(60_000);
  await flushPromises();
  expect(page.text()).toContain('The update check took too long.');
  await press('Retry');
  expect(checkForUpdates).toHaveBeenCalledTimes(2);
});

it('puts an offer off when it is closed', async () => {
  const { desktop, press } = await openWindow(OFFER);
  await press('Later');
  expect(desktop.dismissUpdate).toHaveBeenCalledWith('3.2.0');
  expect(desktop.closeUpdateWindow).toHaveBeenCalled();
});

it.each([
  ['', "Couldn't update. Try again later."],
  ['net::ETIMEDOUT', "Couldn't reach the update server. Check your connection and try again."],
  ['HttpError: 404', 'No update has been published for this update channel yet. Try again later.'],
  ['net::ERR_CONTENT_LENGTH_MISMATCH', expect.stringContaining('Check your connection')],
  ['sha512 checksum mismatch, expected a404', expect.stringContaining('arrived damaged')],
  ['ENOSPC: no space left on device, write', expect.stringContaining('enough space')],
  [`Wrong feed. ${'x'.repeat(200)}`, 'Wrong feed. Please try again later.'],
  [`{${'x'.repeat(200)}`, 'An error occurred while checking for updates. Please try again later.'],
  ['Short', 'Short'],
])('says %j in words for people', (message, text) => {
  expect(updateErrorText(message)).toEqual(text);
});
