import { mount } from '@vue/test-utils';
import { afterEach, expect, it, vi } from 'vitest';
import VersionHistory from './VersionHistory.vue';

afterEach(() => vi.unstubAllEnvs());

it('names the same day of a release everywhere', () => {
  vi.stubEnv('TZ', 'America/Los_Angeles');
  const release = { version: '3.1.9', name: '', body: 'New', prerelease: false };
  const releases = [{ ...release, date: '2026-03-05T00:00:00.000Z' }];
  const page = mount(VersionHistory, { props: { releases, running: '3.1.9' } });
  expect(page.text()).toContain('Mar 5, 2026');
});
