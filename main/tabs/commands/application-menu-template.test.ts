import type { MenuItems } from '@main/shared/menus/menu-groups';
import { expect, it, vi } from 'vitest';
import {
  buildTabWindowMenuTemplate,
  type TabWindowMenuActions,
  type TabWindowMenuInputs,
} from './application-menu-template';

const quit = vi.fn();

function build(more: Partial<TabWindowMenuInputs>) {
  const template = buildTabWindowMenuTemplate({
    platform: 'linux',
    appName: 'Lumivane Desktop',
    accountsSubmenu: [],
    showTimerMenuItems: [],
    helpMenuItems: [],
    canStartTimer: true,
    actions: { quit } as Partial<TabWindowMenuActions> as TabWindowMenuActions,
    ...more,
  });
  const itemsOf = (label: string) =>
    (template.find((menu) => menu.label === label)?.submenu ?? []) as MenuItems;
  return { names: template.map(({ label, role }) => label ?? role), itemsOf };
}

it.each([
  ['win32', 'File', 'Exit', undefined],
  ['linux', 'File', 'Quit', 'CommandOrControl+Q'],
  ['darwin', 'Lumivane Desktop', 'Quit Lumivane Desktop', 'CommandOrControl+Q'],
] as const)('ends on %s its menu "%s" with "%s"', (platform, menu, label, accelerator) => {
  const { itemsOf } = build({ platform });
  const last = itemsOf(menu).at(-1);
  expect([last?.label, last?.accelerator, last?.click]).toEqual([label, accelerator, quit]);
  expect(itemsOf('File').filter(({ click }) => click === quit)).toHaveLength(
    platform === 'darwin' ? 0 : 1,
  );
});

it('shows keys that the pages hear first, and leaves them to the pages', () => {
  const heard = (platform: 'linux' | 'darwin') => {
    const { itemsOf } = build({ platform });
    const labels = ['Find...', 'Find Next', 'Find Previous', 'Command Palette...'];
    return [...itemsOf('Edit'), ...itemsOf('View')]
      .filter(({ label = '' }) => labels.includes(label))
      .map(({ accelerator, registerAccelerator }) => [accelerator, registerAccelerator]);
  };
  expect(heard('linux')).toEqual([
    ['CmdOrCtrl+F', false],
    ['CmdOrCtrl+G', false],
    ['Shift+CmdOrCtrl+G', false],
    ['CmdOrCtrl+Shift+K', false],
  ]);
  expect(heard('darwin')).toEqual(Array(4).fill([undefined, undefined]));
});

it('has no items for what is missing, and no separators around them', () => {
  const { names, itemsOf } = build({ canStartTimer: false });
  expect(names).toEqual(['Accounts', 'Edit', 'View', 'File', 'Window']);
  expect(build({ helpMenuItems: [{ label: 'Learn More' }] }).names.at(-1)).toBe('help');
  const view = itemsOf('View').map(({ label, type }) => label ?? type);
  expect(view.slice(0, 3)).toEqual(['Command Palette...', 'separator', 'Reload']);
});
