import { createTestBridge } from '@shared/testing/bridge';
import { flushPromises, mount } from '@vue/test-utils';
import { afterEach, expect, it, vi } from 'vitest';
import SettingsAboutPanel from './SettingsAboutPanel.vue';

afterEach(() => vi.unstubAllEnvs());

it('names the same day of a release everywhere', async () => {
  vi.stubEnv('TZ', 'America/Los_Angeles');
  const release = { version: '3.1.9', name: '', body: 'New', prerelease: false };
  createTestBridge({
    getAppVersion: async () => '3.1.9',
    getReleases: async () => [{ ...release, date: '2026-03-05T00:00:00.000Z' }],
  });
  const page = mount(SettingsAboutPanel);
  await flushPromises();
  expect(page.text().match(/Mar \d, 2026/g)).toEqual(['Mar 5, 2026', 'Mar 5, 2026']);
});
