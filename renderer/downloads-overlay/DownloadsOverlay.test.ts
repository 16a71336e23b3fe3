import type { DownloadRow } from '@common/tabs/records';
import type { Platform } from '@common/shell/records';
import { createTestBridge } from '@shared/testing/bridge';
import { mount } from '@vue/test-utils';
import { nextTick } from 'vue';
import { afterEach, expect, it, vi } from 'vitest';
import DownloadsOverlay from './DownloadsOverlay.vue';

const row = (more: Partial<DownloadRow> = {}): DownloadRow => ({
  id: 7,
  name: 'Plan.pdf',
  phase: 'downloading',
  received: 0,
  total: 0,
  rateSince: 0,
  rateBytes: 0,
  canOpen: false,
  canRetry: false,
  ...more,
});

function openPage(platform: Platform = 'linux') {
  const bridge = createTestBridge({ platform });
  const page = mount(DownloadsOverlay);
  const show = async (rows: DownloadRow[], more = 0) => {
    bridge.emit('downloads-overlay-update', { rows, more, theme: 'light', now: 0 });
    await nextTick();
  };
  return { ...bridge, page, show };
}

afterEach(() => vi.unstubAllGlobals());

it.each<[Partial<DownloadRow>, Platform, [label: string, command: string][]]>([
  [{}, 'linux', [['Cancel', 'cancel']]],
  [{ phase: 'failed', canRetry: true }, 'linux', [['Try again', 'retry']]],
  [{ phase: 'failed' }, 'linux', []],
  [{ phase: 'completed' }, 'linux', [['Show in folder', 'show']]],
  [
    { phase: 'completed', canOpen: true },
    'darwin',
    [
      ['Open', 'open'],
      ['Show in Finder', 'show'],
    ],
  ],
])('offers for %o on %s: %o', async (more, platform, expected) => {
  const { page, sent, show } = openPage(platform);
  await show([row(more)]);
  const buttons = page.findAll('.pill');
  expect(buttons.map((button) => button.text())).toEqual(expected.map(([label]) => label));

  sent.length = 0;
  for (const button of buttons) await button.trigger('click');
  await page.get('[aria-label="Dismiss"]').trigger('click');
  expect(sent).toEqual(
    [...expected.map(([, command]) => command), 'dismiss'].map((command) => ({
      channel: `downloads-overlay-${command}`,
      args: [{ id: 7 }],
    })),
  );
});

it('counts the downloads that have no room', async () => {
  const { page, show } = openPage();
  await show([row()], 120);
  expect(page.text()).toContain('More downloads 99+');
  await show([row()]);
  expect(page.text()).not.toContain('More downloads');
});

it('empties itself before it answers a request to, and shows the next update', async () => {
  const { page, sent, emit, show } = openPage();
  await show([row()]);
  sent.length = 0;
  emit('downloads-overlay-clear', { token: 4 });
  await nextTick();
  expect(page.findAll('[data-phase]')).toHaveLength(0);
  expect(sent).toEqual([]);
  await vi.waitFor(() =>
    expect(sent).toEqual([{ channel: 'downloads-overlay-cleared', args: [{ token: 4 }] }]),
  );

  await show([row()]);
  expect(page.findAll('[data-phase]')).toHaveLength(1);
});
