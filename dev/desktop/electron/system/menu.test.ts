import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { runControl } from '../../controls';
import { Menu, MenuItem, pressMenuKey } from './index';

const platform = process.platform;
const pretend = (name: NodeJS.Platform): void => {
  Object.defineProperty(process, 'platform', { value: name });
};

const key = (text: string, held: Partial<Electron.Input> = {}): Electron.Input => ({
  type: 'keyDown',
  key: text,
  code: /^[a-z]$/i.test(text) ? `Key${text.toUpperCase()}` : '',
  control: false,
  alt: false,
  shift: false,
  meta: false,
  isAutoRepeat: false,
  isComposing: false,
  location: 0,
  modifiers: [],
  ...held,
});

beforeEach(() => pretend('linux'));
afterEach(() => {
  pretend(platform);
  Menu.setApplicationMenu(null);
});

describe('keys of the application menu', () => {
  const cases: {
    name: string;
    item: Electron.MenuItemConstructorOptions;
    input: Electron.Input;
    on?: NodeJS.Platform;
    runs: boolean;
  }[] = [
    {
      name: 'the command key follows the system',
      item: { accelerator: 'CommandOrControl+T' },
      input: key('t', { meta: true }),
      on: 'darwin',
      runs: true,
    },
    {
      name: 'one modifier more is another key',
      item: { accelerator: 'CommandOrControl+T' },
      input: key('T', { control: true, shift: true }),
      runs: false,
    },
    {
      name: 'Alt changes the character but not the key',
      item: { accelerator: 'Command+Alt+T' },
      input: key('†', { meta: true, alt: true, code: 'KeyT' }),
      on: 'darwin',
      runs: true,
    },
    {
      name: 'plus is typed with Shift',
      item: { accelerator: 'CommandOrControl+Plus' },
      input: key('+', { control: true, shift: true, code: 'Equal' }),
      runs: true,
    },
    {
      name: 'its key alone is another one',
      item: { accelerator: 'CommandOrControl+Plus' },
      input: key('=', { control: true, code: 'Equal' }),
      runs: false,
    },
    {
      name: 'which a keyboard may have for plus itself',
      item: { accelerator: 'CommandOrControl+=' },
      input: key('+', { control: true, code: 'BracketRight' }),
      runs: true,
    },
    {
      name: 'AltGr is not Alt',
      item: { accelerator: 'AltGr+K' },
      input: key('k', { alt: true }),
      runs: false,
    },
    {
      name: 'hidden items keep their key',
      item: { accelerator: 'Ctrl+M', visible: false },
      input: key('m', { control: true }),
      runs: true,
    },
    {
      name: 'disabled items leave the key to the page',
      item: { accelerator: 'Ctrl+M', enabled: false },
      input: key('m', { control: true }),
      runs: false,
    },
    {
      name: 'a key that is only shown is left to the page',
      item: { accelerator: 'Ctrl+F', registerAccelerator: false },
      input: key('f', { control: true }),
      runs: false,
    },
    {
      name: 'macOS takes every key that it shows',
      item: { accelerator: 'Ctrl+F', registerAccelerator: false },
      input: key('f', { control: true }),
      on: 'darwin',
      runs: true,
    },
    {
      name: 'letting a key go runs nothing',
      item: { accelerator: 'Ctrl+F' },
      input: key('f', { control: true, type: 'keyUp' }),
      runs: false,
    },
  ];

  it.each(cases)('$name', ({ item, input, on = 'linux', runs }) => {
    pretend(on);
    const click = vi.fn();
    Menu.setApplicationMenu(
      Menu.buildFromTemplate([{ label: 'File', submenu: [{ label: 'Command', ...item, click }] }]),
    );
    expect(pressMenuKey(input)).toBe(runs);
    expect(click).toHaveBeenCalledTimes(runs ? 1 : 0);
  });

  it('leaves the editing keys to the page', () => {
    Menu.setApplicationMenu(Menu.buildFromTemplate([{ role: 'copy' }]));
    expect(pressMenuKey(key('c', { control: true }))).toBe(false);
  });
});

describe('choosing from menus', () => {
  it('toggles a checkbox before its command, and moves a radio mark inside its group', async () => {
    const seen: boolean[] = [];
    Menu.setApplicationMenu(
      Menu.buildFromTemplate([
        { label: '&Keep on top', type: 'checkbox', click: (item) => seen.push(item.checked) },
        { label: 'Small', type: 'radio', checked: true },
        { label: 'Large', type: 'radio' },
        { type: 'separator' },
        { label: 'Other group', type: 'radio', checked: true },
      ]),
    );
    await runControl('menus.choose', ['application', ['Keep on top']]);
    await runControl('menus.choose', ['application', ['Large']]);
    expect(seen).toEqual([true]);
    expect(Menu.getApplicationMenu()?.items.map((item) => item.checked)).toEqual([
      true,
      false,
      true,
      false,
      true,
    ]);
  });

  it('closes a context menu before its command runs', async () => {
    const events: string[] = [];
    const menu = Menu.buildFromTemplate([{ label: 'Rename', click: () => events.push('command') }]);
    menu.on('menu-will-close', () => events.push('closed'));
    menu.popup({ callback: () => events.push('callback') });
    await runControl('menus.choose', ['context', ['Rename']]);
    expect(events).toEqual(['closed', 'callback', 'command']);
    expect(await runControl('menus.read', ['context'])).toBeNull();
  });

  it('refuses what a person could not choose', async () => {
    Menu.setApplicationMenu(
      Menu.buildFromTemplate([
        { label: 'Off', enabled: false },
        { label: 'Gone', visible: false },
      ]),
    );
    await expect(runControl('menus.choose', ['application', ['Off']])).rejects.toThrow('disabled');
    await expect(runControl('menus.choose', ['application', ['Gone']])).rejects.toThrow('No menu');
  });
});

it('refuses a template that says nothing', () => {
  expect(() => new MenuItem({})).toThrow('must have at least one of label, role or type');
});
