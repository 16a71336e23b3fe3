// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi, type MockInstance } from 'vitest';
import { buildNotificationGate, NOTIFY_SENTINEL, type GateFlags } from './notification-gate';

const FLAGS = { isActiveTab: false, notifyThroughApp: false, speaksForAccount: false };

/** What the system shows. */
let shown: { title: string; options: NotificationOptions }[];
let log: MockInstance<typeof console.log>;

class SystemNotification extends EventTarget {
  static permission = 'granted';
  constructor(title: string, options: NotificationOptions) {
    super();
    shown.push({ title, options });
  }
}

class Worker {
  async showNotification(title: string, options: NotificationOptions): Promise<void> {
    shown.push({ title, options });
  }
}

beforeEach(() => {
  vi.useFakeTimers();
  shown = [];
  localStorage.clear();
  SystemNotification.permission = 'granted';
  Object.assign(window, {
    Notification: class extends SystemNotification {},
    ServiceWorkerRegistration: class extends Worker {},
    __LV_APP_NOTIFICATION_ICON__: undefined,
  });
  log = vi.spyOn(console, 'log').mockImplementation(() => {});
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

const run = (flags: Partial<GateFlags>): void =>
  window.eval(buildNotificationGate({ ...FLAGS, ...flags }));

const reports = (): Record<string, unknown>[] =>
  log.mock.calls.splice(0).map(([line]) => {
    const text = String(line);
    expect(text.startsWith(NOTIFY_SENTINEL)).toBe(true);
    return JSON.parse(text.slice(NOTIFY_SENTINEL.length));
  });
const reasons = (): unknown[] => reports().map(({ reason }) => reason);

it('shows a notification once, from the tab in front', () => {
  run({});
  const refused = new Notification('Priya commented', { body: 'Looks good', tag: 'lv-1-2' });
  expect(refused).toBeInstanceOf(Notification);
  refused.onclick = () => {};
  refused.close();
  expect(refused).toMatchObject({ title: 'Priya commented', body: 'Looks good', tag: 'lv-1-2' });
  expect(shown).toEqual([]);

  run({ isActiveTab: true });
  new Notification('Priya commented', { body: 'Looks good' });
  // Another frame, or another tab of the account.
  new Notification('Priya commented', { body: 'Looks good' });
  expect(shown).toHaveLength(1);
  vi.advanceTimersByTime(7000);
  new Notification('Priya commented', { body: 'Looks good' });
  expect(shown).toHaveLength(2);
  expect(reasons()).toEqual(['inactive-tab', 'shown', 'claimed-elsewhere', 'shown']);
});

it('hands the notifications of a kept tab to the app', async () => {
  run({ notifyThroughApp: true });
  const senderAvatar = 'https://site.example/priya.png';
  new Notification('T'.repeat(300), { body: 'B'.repeat(600), data: { senderAvatar } });
  await new ServiceWorkerRegistration().showNotification('Task due');
  expect(shown).toEqual([]);
  const relayed = { title: 'T'.repeat(200), body: 'B'.repeat(500), silent: false };
  expect(reports()).toEqual([
    {
      shown: true,
      reason: 'through-app',
      active: false,
      title: 'T'.repeat(80),
      relay: { ...relayed, avatar: senderAvatar },
    },
    expect.objectContaining({ reason: 'through-app', title: 'Task due' }),
  ]);

  SystemNotification.permission = 'denied';
  new Notification('Nobody allowed this');
  expect(reasons()).toEqual(['inactive-tab']);
});

it('reports the click on what a tab shows for its account', () => {
  run({ speaksForAccount: true });
  const notification = new Notification('Priya commented');
  notification.dispatchEvent(new Event('click'));
  expect(reports()).toEqual([expect.objectContaining({ shown: true }), { clicked: true }]);
});

it("lets the service worker's notifications through from the tab in front alone", async () => {
  const worker = new ServiceWorkerRegistration();
  run({});
  await worker.showNotification('Task due');
  run({ isActiveTab: true });
  await worker.showNotification('Task due');
  expect(shown).toHaveLength(1);
  expect(reasons()).toEqual(['suppressed-sw', 'shown-sw']);
});

const OWN = 'https://site.example/own.png';
const APP = 'data:image/png;base64,AA==';
it.each<[string, { appIcon?: string; options: NotificationOptions; icon: string | undefined }]>([
  ['its own', { options: { icon: OWN }, icon: OWN }],
  ['its own, though the app has one', { appIcon: APP, options: { icon: OWN }, icon: OWN }],
  ["the app's", { appIcon: APP, options: {}, icon: APP }],
  ["the app's for the service", { appIcon: APP, options: { icon: OWN, tag: 'lv-1-2' }, icon: APP }],
  ["the system's", { appIcon: 'system', options: { icon: OWN, tag: 'lv-1-2' }, icon: undefined }],
  [
    "the sender's",
    { appIcon: APP, options: { data: { senderAvatar: 'HTTPS://a/b' } }, icon: 'HTTPS://a/b' },
  ],
  [
    'no picture from an open line',
    { options: { icon: OWN, data: { senderAvatar: 'http://a/b' } }, icon: OWN },
  ],
])('gives a notification %s', (_name, { appIcon, options, icon }) => {
  run({ isActiveTab: true, appIcon });
  new Notification('Priya commented', options);
  expect(shown[0]?.options.icon).toBe(icon);
});

it('lets notifications through where the page has no storage and no console', () => {
  vi.stubGlobal('localStorage', null);
  log.mockImplementation(() => {
    throw new Error('No console');
  });
  run({ isActiveTab: true });
  new Notification('One');
  new Notification('One');
  expect(shown).toHaveLength(2);
});
