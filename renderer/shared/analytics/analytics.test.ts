// @vitest-environment-options { "settings": { "handleDisabledFileLoadingAsSuccess": true } }
import type { AccountRecord } from '@common/accounts/records';
import { createTestBridge } from '@shared/testing/bridge';
import { flushPromises } from '@vue/test-utils';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

vi.mock('@common/build-config', async (original) => {
  const { BUILD_CONFIG, ...rest } = await original<{ BUILD_CONFIG: { analytics: object } }>();
  const analytics = { ...BUILD_CONFIG.analytics, agentAddress: 'https://agent.example/a.js' };
  return { ...rest, BUILD_CONFIG: { ...BUILD_CONFIG, analytics } };
});

const account = (id: number) =>
  ({
    uuid: `a${id}`,
    account: {
      installation: { id, apiEndPoint: `https://${id}.example/` },
      user: { id: 7 },
    },
  }) as AccountRecord;

let flags: Record<string, object>;

async function openPage({ isHost = true } = {}) {
  // Each page has a memory of its own.
  vi.resetModules();
  const bridge = createTestBridge({
    pendoIsHost: async () => isHost,
    apiRequest: async ({ url }) => {
      const body = JSON.stringify({ account: flags[url.slice(8, 9)] });
      return { status: 200, statusText: '', headers: {}, body };
    },
  });
  const { trackPendoSurfaceEvent } = await import('./track-surface-event');
  const open = async (id: number, appVersion = '3.1.9') => {
    await trackPendoSurfaceEvent({
      eventName: 'desktop_session_started',
      metadata: { surface: 'tabbed_window' },
      account: account(id),
      appVersion,
    });
    await flushPromises();
  };
  return { ...bridge, open };
}

const tracked = () =>
  vi
    .mocked(window.pendo?.track as () => void)
    .mock.calls.map(([name, fields]: unknown[]) => [name, (fields as { trigger: string }).trigger]);

beforeEach(() => {
  vi.useFakeTimers({ now: new Date(2027, 0, 4, 10), toFake: ['Date', 'setTimeout'] });
  flags = {
    1: { trackingEnabled: true },
    2: { installationTrackingEnabled: false, trackingEnabled: true },
  };
  window.pendo = { track: vi.fn(), identify: vi.fn(), initialize: vi.fn(), isReady: () => true };
  document.head.replaceChildren();
});

afterEach(() => {
  vi.useRealTimers();
  delete window.pendo;
});

it('counts a person once a day, and only where their site allows it', async () => {
  const { open, emit } = await openPage();
  await open(1);
  window.dispatchEvent(new Event('focus'));
  expect(tracked()).toEqual([['desktop_session_started', 'launch']]);
  expect(document.head.querySelectorAll('script')).toHaveLength(1);
  vi.setSystemTime(new Date(2027, 0, 5, 10));
  window.dispatchEvent(new Event('focus'));
  expect(tracked()).toHaveLength(2);

  await open(2);
  const relayed = {
    eventName: 'desktop_timer_session_started',
    metadata: {},
    trigger: 'launch',
  } as const;
  emit('pendo-relay-event', relayed);
  expect(tracked()).toHaveLength(2);
  await open(1);
  emit('pendo-relay-event', relayed);
  expect(tracked().at(-1)).toEqual(['desktop_timer_session_started', 'launch']);
});

it('loads nothing for a build from source', async () => {
  const { open, desktop } = await openPage();
  await open(1, '0.0.0');
  expect(document.head.querySelector('script')).toBeNull();
  expect(desktop.apiRequest).not.toHaveBeenCalled();
});

it('hands the events of other windows on', async () => {
  const { open, desktop } = await openPage({ isHost: false });
  await open(1);
  window.dispatchEvent(new Event('focus'));
  expect(desktop.pendoRelay.mock.calls.map(([{ trigger }]) => trigger)).toEqual([
    'launch',
    'focus',
  ]);
  expect(document.head.querySelector('script')).toBeNull();
});
