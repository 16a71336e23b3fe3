import { announceChange, provideControl } from '../../controls';
import type { Menu } from './menu';
import { imageAddress } from './native-image';

export interface DockState {
  visible: boolean;
  badge: string;
  icon: string | null;
  bounces: Array<'critical' | 'informational'>;
}

declare module '../../controls' {
  interface Controls {
    'dock.read': () => DockState;
  }
}

const state: DockState = { visible: true, badge: '', icon: null, bounces: [] };
let menu: Menu | null = null;

const changed = (): void => announceChange({ topic: 'dock' });

/** What `app.dock` is on macOS; other systems have none. */
export const dock: Electron.Dock = {
  bounce(type = 'informational') {
    state.bounces.push(type);
    changed();
    return state.bounces.length;
  },
  cancelBounce: changed,
  downloadFinished: changed,
  getBadge: () => state.badge,
  setBadge(text) {
    state.badge = text;
    changed();
  },
  getMenu: () => menu,
  setMenu(next) {
    menu = next as Menu;
    changed();
  },
  setIcon(image) {
    state.icon = imageAddress(image);
    changed();
  },
  hide() {
    state.visible = false;
    changed();
  },
  show() {
    state.visible = true;
    changed();
    return Promise.resolve();
  },
  isVisible: () => state.visible,
};

export function dockMenu(): Menu | null {
  return menu;
}

provideControl('dock.read', () => ({ ...state, bounces: [...state.bounces] }));
