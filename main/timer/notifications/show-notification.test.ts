import type { AccountRecord } from '@common/accounts/records';
import type { NotificationRequest } from '@common/timers/records';
import { runControl } from '@dev/desktop/controls';
import type { ShownNotification } from '@dev/desktop/electron/system/notification';
import { sendToPage } from '@main/shared/registration';
import { Notification, shell } from 'electron';
import { expect, it, vi } from 'vitest';
import type { NotificationHost } from './notification-host';
import { createNotifier } from './show-notification';

vi.mock('@main/shared/registration', () => ({ sendToPage: vi.fn() }));

const account = {
  uuid: 'a',
  account: { installation: { url: 'https://acme.lumivane.example/' } },
} as AccountRecord;

/** What the notifier uses of the context, in an app without tabs. */
function notifier({ hasTimer = true, platform = 'darwin' } = {}) {
  const show = vi.fn();
  const notify = createNotifier({
    platformString: platform,
    capabilities: { tabs: false },
    dataManager: { getAccount: async () => account },
    timerAppWindowManager: { isValid: () => hasTimer, show },
    timerAppWindow: null,
  } as unknown as NotificationHost);
  return { show, notify };
}

async function showAndRead(notify: (request: NotificationRequest) => void, fields: object) {
  notify({ title: 'Start a timer', body: '', icon: undefined, silent: true, ...fields });
  const all = (await runControl('notifications.read', [])) as ShownNotification[];
  return all.at(-1) as ShownNotification;
}

const buttons = [
  { label: 'Start timer', action: 'start-timer' },
  { label: 'Unknown', action: 'toString' },
  { label: 'Open task', action: 'open-task' },
];

it('leads to the Timer window, and has the app’s icon when the page gives none', async () => {
  const { notify, show } = notifier({ platform: 'linux' });
  const { id, icon } = await showAndRead(notify, { action: 'log-time' });
  expect(icon).toBeTruthy();
  await runControl('notifications.click', [id]);
  expect(show).toHaveBeenCalledOnce();
  expect(sendToPage).toHaveBeenCalledWith(undefined, 'show-log-time');
});

it('offers on macOS the buttons that can do something', async () => {
  const open = vi.spyOn(shell, 'openExternal').mockResolvedValue();
  const { notify, show } = notifier({ hasTimer: false });
  const actionPayload = { accountUuid: 'a', taskId: 42 };
  await showAndRead(notify, { buttons, actionPayload });
  const shown = (await Notification.getHistory()).at(-1);
  expect(shown?.actions.map(({ text }) => text)).toEqual(['Open task']);
  shown?.emit('action', { actionIndex: 0 });
  await expect
    .poll(() => open.mock.calls)
    .toEqual([['https://acme.lumivane.example/app/tasks/42']]);
  expect(show).not.toHaveBeenCalled();
});
