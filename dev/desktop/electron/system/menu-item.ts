import { Menu } from './menu';
import { performRole, roleAccelerator, roleLabel, roleTakesKey } from './menu-roles';
import { windowHost } from './windows';

let lastCommandId = 0;

export class MenuItem implements Electron.MenuItem {
  readonly commandId = ++lastCommandId;
  readonly userAccelerator = null;
  readonly type: Electron.MenuItem['type'];
  readonly role?: Electron.MenuItem['role'];
  readonly registerAccelerator: boolean;
  readonly acceleratorWorksWhenHidden: boolean;
  readonly submenu?: Menu;
  readonly accelerator: string | null;
  id: string;
  label: string;
  sublabel: string;
  toolTip: string;
  accessibilityLabel: string;
  icon?: Electron.NativeImage | string;
  badge?: Electron.MenuItemBadge;
  sharingItem: Electron.SharingItem;
  enabled: boolean;
  visible: boolean;
  /** The menu that holds the item; its construction sets it. */
  menu!: Menu;
  readonly click: (event?: Electron.KeyboardEvent) => void;
  private isChecked: boolean;

  constructor(options: Electron.MenuItemConstructorOptions) {
    const { role, type, submenu } = options;
    if (!role && !type && options.label === undefined && !submenu) {
      throw new TypeError(
        'Invalid template for MenuItem: must have at least one of label, role or type',
      );
    }
    this.submenu = Array.isArray(submenu)
      ? Menu.buildFromTemplate(submenu)
      : (submenu as Menu | undefined);
    this.type = type ?? (this.submenu ? 'submenu' : 'normal');
    if (this.type === 'submenu' && !this.submenu) {
      throw new TypeError('Invalid submenu');
    }
    // Roles that this desktop doesn't know are refused by their label's look-up.
    this.role = role as Electron.MenuItem['role'];
    this.label = options.label ?? (role ? roleLabel(role) : '');
    this.accelerator = options.accelerator ?? (role && roleAccelerator(role)) ?? null;
    this.registerAccelerator = options.registerAccelerator ?? (role ? roleTakesKey(role) : true);
    this.acceleratorWorksWhenHidden = options.acceleratorWorksWhenHidden ?? true;
    this.id = options.id ?? '';
    this.sublabel = options.sublabel ?? '';
    this.toolTip = options.toolTip ?? '';
    this.accessibilityLabel = options.accessibilityLabel ?? '';
    this.icon = options.icon;
    this.badge = options.badge;
    this.sharingItem = options.sharingItem ?? {};
    this.enabled = options.enabled ?? true;
    this.visible = options.visible ?? true;
    this.isChecked = options.checked ?? false;

    this.click = (event = {}) => {
      if (this.type === 'checkbox') this.checked = !this.checked;
      if (this.type === 'radio') this.checked = true;
      if (role && performRole(role)) return;
      options.click?.(this, windowHost().focusedWindow(), event);
    };
  }

  get checked(): boolean {
    return this.isChecked;
  }

  set checked(checked: boolean) {
    if (this.type === 'radio' && checked) {
      for (const neighbour of this.menu.radioGroupOf(this)) neighbour.isChecked = false;
    }
    this.isChecked = checked;
  }
}
