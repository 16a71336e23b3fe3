import type { DesktopChange } from '../controls';
import type { Connection } from '../server/connection';
import { pageName } from '../page-name';
import { element, part } from './element';

/** Long enough to read it and to reach it with the pointer, which keeps it. */
const NOTICE_MS = 12_000;

/** Those that will go by themselves. */
const waiting = new Set<string>();

/** The app's notifications, answerable as the system's are. */
export async function showNotifications(connection: Connection): Promise<void> {
  const notifications = connection.group('notifications');
  const shown = (await notifications.read()).filter((entry) => entry.state === 'shown');
  const expireSoon = (id: string): void => {
    setTimeout(() => {
      if (part('notices').querySelector(`[data-id="${id}"]:hover`)) return expireSoon(id);
      waiting.delete(id);
      // The person may have answered it meanwhile.
      notifications.expire(id).catch(() => undefined);
    }, NOTICE_MS);
  };
  for (const { id } of shown.filter((entry) => !waiting.has(entry.id))) {
    waiting.add(id);
    expireSoon(id);
  }
  const cards = shown.map(({ id, title, body, icon, actions }) => {
    const picture = element('img');
    if (icon?.startsWith('data:')) picture.src = icon;
    const card = element(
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
    card.dataset.id = id;
    return card;
  });
  part('notices')
    .querySelectorAll('.notice:not(.opened)')
    .forEach((card) => card.remove());
  part('notices').prepend(...cards);
}

/**
 * Leads to a page outside the app. It opens at once after a press; browsers block it otherwise, and
 * the card leads there. What no browser can open is for the programs of the person.
 */
function offerPage(heading: string, text: string, address: string): void {
  const isPage = /^https?:/.test(address);
  const link = element(isPage ? 'a' : 'p', { text });
  if (link instanceof HTMLAnchorElement) {
    link.href = address;
    link.target = '_blank';
    link.rel = 'noreferrer';
    if (navigator.userActivation.isActive) window.open(address, '_blank', 'noreferrer');
  }
  const advice = 'Open it on the computer where the app runs.';
  const card = element(
    'article',
    {
      className: 'notice opened',
      // Selecting the text to copy it ends with a click, too.
      onclick: () => getSelection()?.isCollapsed !== false && card.remove(),
    },
    element(
      'div',
      {},
      element('h2', { text: heading }),
      link,
      !isPage && element('p', { text: advice }),
    ),
  );
  part('notices').append(card);
  const expireSoon = (): void => {
    setTimeout(() => (card.matches(':hover') ? expireSoon() : card.remove()), NOTICE_MS);
  };
  expireSoon();
}

/** What the app opened outside itself: this desktop has nothing to open it with but the browser. */
export function showOpened({ detail }: DesktopChange): void {
  const { target, address } = detail as { target: string; address: string };
  offerPage('Opened outside the app', target, address);
}

/** The app asked for the developer tools of one of its pages. */
export async function showTools(connection: Connection, { detail }: DesktopChange): Promise<void> {
  const { webContentsId } = detail as { webContentsId: number };
  const windows = await connection.plain().listWindows();
  const page = windows
    .flatMap((window) => [window, ...window.views])
    .find((candidate) => candidate.webContentsId === webContentsId);
  if (!page?.targetId) return;
  const address = new URL('devtools/inspector.html', location.href);
  // The tools add the protocol themselves.
  const channel = new URL(`devtools/page/${page.targetId}`, location.href);
  address.searchParams.set('ws', channel.host + channel.pathname);
  offerPage('Developer tools', page.title || pageName(page.url), address.href);
}
