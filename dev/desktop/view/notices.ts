import type { DesktopChange } from '../controls';
import type { Connection } from '../server/connection';
import { element, part } from './element';

const OPENED_NOTICE_MS = 12_000;

/** The app's notifications, answerable as the system's are. */
export async function showNotifications(connection: Connection): Promise<void> {
  const notifications = connection.group('notifications');
  const shown = (await notifications.read()).filter((entry) => entry.state === 'shown');
  const cards = shown.map(({ id, title, body, icon, actions }) => {
    const picture = element('img');
    if (icon?.startsWith('data:')) picture.src = icon;
    return element(
      'article',
      { className: 'notice', onclick: () => void notifications.click(id) },
      icon?.startsWith('data:') && picture,
      element('div', {}, element('h2', { text: title }), element('p', { text: body })),
      ...actions.map((text, index) =>
        element('button', {
          text,
          onclick: (event) => {
            event.stopPropagation();
            void notifications.press(id, index);
          },
        }),
      ),
      element('button', {
        text: '✕',
        title: 'Close',
        onclick: (event) => {
          event.stopPropagation();
          void notifications.close(id);
        },
      }),
    );
  });
  part('notices')
    .querySelectorAll('.notice:not(.opened)')
    .forEach((card) => card.remove());
  part('notices').prepend(...cards);
}

/** What the app opened outside itself: this desktop has nothing to open it with but the browser. */
export function showOpened({ detail }: DesktopChange): void {
  const { target } = detail as { target: string };
  const link = element('a', { text: target });
  if (/^https?:/.test(target)) {
    link.href = target;
    link.target = '_blank';
    link.rel = 'noreferrer';
  }
  const card = element(
    'article',
    { className: 'notice opened', onclick: () => card.remove() },
    element('div', {}, element('h2', { text: 'Opened outside the app' }), link),
  );
  part('notices').append(card);
  setTimeout(() => card.remove(), OPENED_NOTICE_MS);
}
