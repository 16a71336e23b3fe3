import type { WindowSnapshot } from '../electron/core/window-controls';
import type { Connection } from '../server/connection';
import { element, part } from './element';
import { showApplicationMenu } from './menus';

function windowButton(connection: Connection, window: WindowSnapshot): HTMLElement {
  const hidden = window.minimized || !window.visible;
  const { gestureWindow } = connection.plain();
  const button = element('button', {
    className: 'task',
    text: window.title || 'Window',
    onclick: () => {
      const gesture = window.minimized ? 'restore' : window.focused ? 'minimize' : 'focus';
      void gestureWindow(window.id, gesture);
    },
  });
  button.classList.toggle('focused', window.focused && !hidden);
  button.classList.toggle('flashing', window.flashing);
  if (window.progress > 0) button.style.setProperty('--progress', `${window.progress * 100}%`);
  if (window.overlay) button.append(element('span', { className: 'badge', text: window.overlay }));
  return button;
}

/** Browsers keep keys such as Ctrl+W and Ctrl+T for themselves, except on a full screen. */
async function fillScreen(): Promise<void> {
  if (document.fullscreenElement) {
    await document.exitFullscreen();
    return;
  }
  await document.documentElement.requestFullscreen();
  const { keyboard } = navigator as { keyboard?: { lock(): Promise<void> } };
  await keyboard?.lock();
}

/** Without a screen of its own the machine has no other programs to work in. */
async function playOtherProgram(connection: Connection): Promise<void> {
  const { window } = await connection.group('foreground').read();
  const answer = prompt(
    'Which other program do you work in now? Its name, a colon and the title of its window. Nothing, when you are back.',
    window ? `${window.application}: ${window.title}` : 'Excel: Budget.xlsx',
  );
  if (answer === null) return;
  const [application = '', ...title] = answer.split(':');
  const shown = { application: application.trim(), title: title.join(':').trim() };
  await connection.group('foreground').show(shown.application ? shown : null);
}

function otherProgramButton(connection: Connection, played: string | undefined): HTMLElement {
  const button = element('button', {
    className: 'task',
    text: played ?? 'Other program…',
    title: 'Plays that you work in another program, for the Time Assistant',
    onclick: async () => {
      await playOtherProgram(connection);
      const { window } = await connection.group('foreground').read();
      button.replaceWith(otherProgramButton(connection, window?.application));
    },
  });
  button.classList.toggle('focused', played !== undefined);
  return button;
}

/** Menu of the app, its windows, and its tray icon. */
export async function showTaskBar(
  connection: Connection,
  windows: WindowSnapshot[],
): Promise<void> {
  const [trays, { badge }, { isPlayed, window: played }] = await Promise.all([
    connection.group('tray').read(),
    connection.plain().appState(),
    connection.group('foreground').read(),
  ]);
  part('task-bar').replaceChildren(
    element('button', { text: '☰ Menu', onclick: () => void showApplicationMenu(connection) }),
    ...windows
      .filter((window) => !window.skipTaskbar && (window.visible || window.minimized))
      .sort((one, other) => one.id - other.id)
      .map((window) => windowButton(connection, window)),
    element('span', { className: 'space' }),
    ...(isPlayed ? [otherProgramButton(connection, played?.application)] : []),
    element('button', {
      text: 'Full screen',
      title: 'There the app gets all keys, also those that the browser keeps',
      onclick: () => void fillScreen(),
    }),
    ...(badge > 0 ? [element('span', { className: 'badge', text: String(badge) })] : []),
    ...trays.map((tray) => {
      const picture = element('img');
      if (tray.image?.startsWith('data:')) picture.src = tray.image;
      const button = element('button', {
        className: 'tray',
        title: tray.toolTip,
        onclick: () => void connection.group('tray').click('left'),
      });
      button.append(tray.image?.startsWith('data:') ? picture : '●');
      button.addEventListener('contextmenu', (event) => {
        event.preventDefault();
        void connection.group('tray').click('right');
      });
      return button;
    }),
  );
}
