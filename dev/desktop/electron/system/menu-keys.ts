import { matchesInput } from './accelerator';
import { Menu } from './menu';
import type { MenuItem } from './menu-item';

/** Hidden items keep their key. Only macOS lets them give it up, and there every shown key counts. */
function takesKey(item: MenuItem): boolean {
  if (process.platform === 'darwin') return item.visible || item.acceleratorWorksWhenHidden;
  return item.registerAccelerator;
}

function itemFor(menu: Menu, input: Electron.Input): MenuItem | undefined {
  for (const item of menu.items) {
    const found = item.submenu && itemFor(item.submenu, input);
    if (found) return found;
    if (
      item.accelerator &&
      item.enabled &&
      takesKey(item) &&
      matchesInput(item.accelerator, input)
    ) {
      return item;
    }
  }
  return undefined;
}

/** What the application menu does for a key press; undefined when it takes no such key. */
export function menuCommandFor(input: Electron.Input): (() => void) | undefined {
  if (input.type === 'keyUp') return undefined;
  const menu = Menu.getApplicationMenu();
  const item = menu && itemFor(menu, input);
  if (!item) return undefined;
  return () =>
    item.click({
      triggeredByAccelerator: true,
      altKey: input.alt,
      ctrlKey: input.control,
      metaKey: input.meta,
      shiftKey: input.shift,
    });
}

/** False when the key belongs to the page. */
export function pressMenuKey(input: Electron.Input): boolean {
  const command = menuCommandFor(input);
  command?.();
  return command !== undefined;
}
