import type { MenuEntry, MenuPlace } from '../electron/system/menu-controls';
import type { Connection } from '../server/connection';
import { sharedClipboard } from './clipboard';
import { element, part } from './element';
import { inOrder } from './input-order';
import { markItem, pressInMenu } from './menu-keyboard';

const shownKeys: Record<string, string> = {
  commandorcontrol: 'Ctrl',
  cmdorctrl: 'Ctrl',
  control: 'Ctrl',
  command: '⌘',
  cmd: '⌘',
  plus: '+',
};

const keyText = (accelerator: string): string =>
  accelerator
    .split('+')
    .map((key) => shownKeys[key.toLowerCase()] ?? key)
    .join('+');

let open: { root: HTMLElement; dismissed: () => void } | undefined;
/** What the last press found open, and the app's own menu as it was drawn last. */
let pressed: typeof open;
let applicationMenu: typeof open;

function removeMenu(): void {
  open?.root.remove();
  open = undefined;
}

/** The person wants none of its entries. */
function dismissMenu(): void {
  const dismissed = open;
  removeMenu();
  dismissed?.dismissed();
}

type Choice = Pick<MenuEntry, 'type' | 'label' | 'accelerator' | 'enabled' | 'checked'> & {
  items?: Choice[];
};

function menuList<Entry extends Choice>(
  entries: Entry[],
  choose: (entry: Entry) => void,
): HTMLElement {
  const items = entries.map((entry) => {
    if (entry.type === 'separator') return element('hr');
    const mark = entry.checked ? (entry.type === 'radio' ? '•' : '✓') : '';
    const item = element(
      'div',
      {
        className: 'menu-item',
        role: 'menuitem',
        onclick: (event) => {
          event.stopPropagation();
          if (entry.enabled && !entry.items) choose(entry);
        },
      },
      element('span', { className: 'mark', text: mark }),
      element('span', { className: 'label', text: entry.label }),
      element('span', {
        className: 'key',
        text: entry.items ? '›' : entry.accelerator ? keyText(entry.accelerator) : '',
      }),
      // A submenu holds what its menu holds.
      entry.items && menuList(entry.items as Entry[], choose),
    );
    item.setAttribute('aria-disabled', String(!entry.enabled));
    item.addEventListener('pointerenter', () => open && markItem(open.root, item));
    return item;
  });
  return element('div', { className: 'menu', role: 'menu' }, ...items);
}

const MARGIN = 4;

/** Draws a menu with its corner at a place of the view, kept inside it. */
export function openMenu<Entry extends Choice>(
  entries: Entry[],
  at: { x: number; y: number },
  choose: (entry: Entry) => void,
  dismissed: () => void = () => undefined,
): void {
  removeMenu();
  const root = menuList(entries, (entry) => {
    removeMenu();
    choose(entry);
  });
  document.body.append(root);
  const { width, height } = root.getBoundingClientRect();
  const opensUp = at.y + height > part('task-bar').getBoundingClientRect().top;
  root.classList.toggle('up', at.y > innerHeight / 2);
  root.classList.toggle('leftwards', at.x > innerWidth / 2);
  root.style.left = `${Math.max(0, Math.min(at.x, innerWidth - width - MARGIN))}px`;
  root.style.top = `${Math.max(0, opensUp ? at.y - height : at.y)}px`;
  open = { root, dismissed };
}

addEventListener(
  'pointerdown',
  (event) => {
    pressed = open;
    if (open && !(event.target instanceof Element && event.target.closest('.menu'))) dismissMenu();
  },
  { capture: true },
);
addEventListener(
  'keydown',
  (event) => {
    if (!open) return;
    event.stopPropagation();
    event.preventDefault();
    if (event.key === 'Escape') dismissMenu();
    else pressInMenu(open.root, event.key);
  },
  { capture: true },
);

/** The list of a page's field, below it and as wide. */
export function openList<Entry extends Choice>(
  entries: Entry[],
  field: { x: number; y: number; width: number; height: number },
  choose: (entry: Entry) => void,
): void {
  openMenu(entries, { x: field.x, y: field.y + field.height }, choose);
  if (!open) return;
  const { root } = open;
  root.classList.add('list');
  root.style.minWidth = `${field.width}px`;
  const space = part('task-bar').getBoundingClientRect().top - field.y - field.height;
  const height = root.offsetHeight;
  root.style.top = `${height > space && field.y > space ? Math.max(0, field.y - height) : field.y + field.height}px`;
  const selected = entries.findIndex((entry) => entry.checked);
  markItem(root, root.children[selected] as HTMLElement | undefined);
}

function activate(
  connection: Connection,
  place: MenuPlace,
  { accelerator, commandId }: MenuEntry,
): void {
  if (accelerator && keyText(accelerator) === 'Ctrl+V') sharedClipboard(connection).pasteByMenu();
  inOrder(() => connection.group('menus').activate(place, commandId));
}

/** The context menu that the app asked for, beside the pointer or where the app wants it. */
export async function showContextMenu(
  connection: Connection,
  pointer: { x: number; y: number },
  originOf: (windowId: number) => { x: number; y: number } | undefined,
): Promise<void> {
  const menus = connection.group('menus');
  const [entries, place] = await Promise.all([menus.read('context'), menus.contextPlace()]);
  if (!entries || !place) {
    removeMenu();
    return;
  }
  const origin = place.windowId === undefined ? undefined : originOf(place.windowId);
  const at =
    origin && place.x !== undefined && place.y !== undefined
      ? { x: origin.x + place.x, y: origin.y + place.y }
      : pointer;
  openMenu(
    entries,
    at,
    (entry) => void activate(connection, 'context', entry),
    () => void menus.dismiss(),
  );
}

/** Opens the app's own menu over the task bar. */
export async function showApplicationMenu(connection: Connection): Promise<void> {
  // A second press on its button closes it.
  if (pressed && pressed === applicationMenu) return;
  const entries = await connection.group('menus').read('application');
  if (!entries) return;
  const { left, top } = part('task-bar').getBoundingClientRect();
  openMenu(
    entries,
    { x: left + MARGIN, y: top },
    (entry) => void activate(connection, 'application', entry),
  );
  applicationMenu = open;
}
