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

/** Runs the application menu's command for a key press; false when the key belongs to the page. */
export function pressMenuKey(input: Electron.Input): boolean {
  if (input.type === 'keyUp') return false;
  const menu = Menu.getApplicationMenu();
  const item = menu && itemFor(menu, input);
  if (!item) return false;
  item.click({
    triggeredByAccelerator: true,
    altKey: input.alt,
    ctrlKey: input.control,
    metaKey: input.meta,
    shiftKey: input.shift,
  });
  return true;
}
