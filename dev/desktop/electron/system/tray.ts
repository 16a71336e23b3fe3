import { EventEmitter } from 'node:events';
import { existsSync } from 'node:fs';
import { announceChange, provideControl } from '../../controls';
import { requireReady } from '../core/app/readiness';
import type { Menu } from './menu';
import { closeOpenPopup } from './menu';
import { imageAddress } from './native-image';
import { windowHost } from './windows';

export interface TrayState {
  id: number;
  toolTip: string;
  title: string;
  image: string | null;
  hasMenu: boolean;
}

declare module '../../controls' {
  interface Controls {
    'tray.read': () => TrayState[];
    'tray.click': (button?: 'left' | 'right') => void;
  }
}

/** Electron refuses a file that isn't there, which ends an app that doesn't expect it. */
function readable(image: Electron.NativeImage | string): Electron.NativeImage | string {
  if (typeof image === 'string' && !existsSync(image))
    throw new Error(`Failed to load image from path '${image}'`);
  return image;
}

const trays = new Set<Tray>();
let lastId = 0;

export class Tray extends EventEmitter implements Electron.Tray {
  private readonly id = ++lastId;
  private image: Electron.NativeImage | string;
  private toolTip = '';
  private title = '';
  private menu: Menu | null = null;
  private ignoresDoubleClicks = false;

  constructor(
    image: Electron.NativeImage | string,
    private readonly guid?: string,
  ) {
    requireReady('Cannot create Tray before app is ready');
    super();
    this.image = readable(image);
    trays.add(this);
    announceChange({ topic: 'tray' });
  }

  destroy(): void {
    trays.delete(this);
    announceChange({ topic: 'tray' });
  }

  isDestroyed(): boolean {
    return !trays.has(this);
  }

  private change(apply: () => void): void {
    if (this.isDestroyed()) throw new Error('Tray is destroyed');
    apply();
    announceChange({ topic: 'tray' });
  }

  setImage(image: Electron.NativeImage | string): void {
    this.change(() => (this.image = readable(image)));
  }

  setPressedImage(): void {
    this.change(() => undefined);
  }

  setToolTip(toolTip: string): void {
    this.change(() => (this.toolTip = toolTip));
  }

  setTitle(title: string): void {
    this.change(() => (this.title = title));
  }

  getTitle(): string {
    return this.title;
  }

  setContextMenu(menu: Electron.Menu | null): void {
    this.change(() => (this.menu = menu as Menu | null));
  }

  contextMenu(): Menu | null {
    return this.menu;
  }

  popUpContextMenu(menu?: Electron.Menu): void {
    const shown = (menu as Menu | undefined) ?? this.menu;
    // There a window of the icon's own has the keyboard meanwhile, and keeps it.
    if (shown && process.platform === 'win32') windowHost().focusedWindow()?.blur();
    shown?.popup();
  }

  closeContextMenu(): void {
    closeOpenPopup();
  }

  displayBalloon(): void {
    this.change(() => undefined);
  }

  removeBalloon(): void {
    this.change(() => undefined);
  }

  focus(): void {
    this.change(() => undefined);
  }

  getBounds(): Electron.Rectangle {
    return { x: 0, y: 0, width: 24, height: 24 };
  }

  getGUID(): string | null {
    return this.guid ?? null;
  }

  setIgnoreDoubleClickEvents(ignore: boolean): void {
    this.ignoresDoubleClicks = ignore;
  }

  getIgnoreDoubleClickEvents(): boolean {
    return this.ignoresDoubleClicks;
  }

  describe(): TrayState {
    return {
      id: this.id,
      toolTip: this.toolTip,
      title: this.title,
      image: imageAddress(this.image),
      hasMenu: this.menu !== null,
    };
  }
}

function firstTray(): Tray {
  const [tray] = trays;
  if (!tray) throw new Error('The app has no tray icon');
  return tray;
}

export function trayMenu(): Menu | null {
  const [tray] = trays;
  return tray?.contextMenu() ?? null;
}

provideControl('tray.read', () => [...trays].map((tray) => tray.describe()));

provideControl('tray.click', (button = 'left') => {
  const tray = firstTray();
  const event = { altKey: false, ctrlKey: false, metaKey: false, shiftKey: false };
  tray.emit(button === 'left' ? 'click' : 'right-click', event, tray.getBounds(), { x: 0, y: 0 });
  // macOS opens the menu with either button, Windows with the right one.
  if (button === 'right' || process.platform === 'darwin') tray.popUpContextMenu();
});
