import { publishInbox, publishNotifications } from './counts';
import { toast } from './navigation';

const OUTSIDE = 'https://www.partner.example/';
const CONNECT = 'https://connect.partner.example/oauth/authorize';

function connectAddress(): string {
  const query = new URLSearchParams({
    client_id: 'boards',
    response_type: 'code',
    redirect_uri: `${location.origin}/app/developer?connected=boards`,
    state: crypto.randomUUID(),
  });
  return `${CONNECT}?${query}`;
}

function notify(options: NotificationOptions & { data?: unknown } = {}): void {
  new Notification('Priya commented', { body: 'Looks good to me.', ...options });
}

async function notifyFromWorker(): Promise<void> {
  const worker = await navigator.serviceWorker.register('/app/service-worker.js');
  await navigator.serviceWorker.ready;
  await worker.showNotification('Task due today', { body: 'Confirm the venue', tag: 'lv-2-77' });
}

/** One entry for each button of the developer's page. */
const ACTIONS: Record<string, () => unknown> = {
  'blank-used': () => {
    const opened = window.open('', 'later', '');
    setTimeout(() => {
      if (opened) opened.location.href = '/app/projects';
    }, 600);
  },
  'blank-unused': () => window.open('', 'unused', 'width=500,height=400'),
  'blank-connect': () => {
    const opened = window.open('', 'connect-later', 'width=560,height=640');
    if (opened) opened.location.href = connectAddress();
  },
  'connect-popup': () => window.open(connectAddress(), 'connect', 'width=560,height=640'),
  'connect-here': () => location.assign(connectAddress()),
  'two-windows': () => {
    window.open('/app/time', '_blank');
    window.open('/app/people', '_blank');
  },
  'idle-window': () => window.open('/app/idle/', '_blank'),
  'outside-window': () => window.open(OUTSIDE, '_blank'),
  notification: () => notify({ tag: 'lv-1-42' }),
  'notification-avatar': () =>
    notify({ tag: 'lv-1-43', data: { senderAvatar: `${location.origin}/avatars/3.png` } }),
  'notification-silent': () => notify({ tag: 'other', silent: true }),
  'notification-worker': notifyFromWorker,
  'inbox-count': () => publishInbox(Math.ceil(Math.random() * 120)),
  'notifications-count': () => publishNotifications(Math.ceil(Math.random() * 20)),
  'no-counts': () => {
    publishInbox(0);
    publishNotifications(0);
  },
  hang: () => {
    const end = Date.now() + 20_000;
    while (Date.now() < end);
  },
  crash: () => {
    const kept: number[][] = [];
    for (;;) kept.push(new Array<number>(50_000_000).fill(kept.length));
  },
};

export function startDeveloperPage(): void {
  document.addEventListener('click', (event) => {
    const button = event.target instanceof Element ? event.target.closest('[data-try]') : null;
    if (!(button instanceof HTMLElement)) return;
    const action = ACTIONS[button.dataset.try ?? ''];
    void Promise.resolve(action?.()).catch((error: unknown) => toast(String(error)));
  });
}
