import type { PaletteTabs } from '@common/bridge/tab-strip';
import { buildPaletteCommands, paletteItemToRun } from '@common/palette/commands';
import { PALETTE_LOG_FROM_TEXT_ID, paletteLogFromTextToRun } from '@common/palette/log-from-text';
import { isPaletteChord } from '@common/tabs/key-commands';
import type { PaletteItem } from '@common/tabs/records';
import type { WebContents } from 'electron';
import { createOverlayView, type OverlayView } from '../overlays/overlay-view';
import { paletteCard } from '../overlays/placement';
import type { TabWindowParts } from '../parts';
import { runPaletteCommand } from './palette-commands';
import { buildCommandPaletteContext } from './palette-context';

export interface CommandPaletteManager {
  readonly overlay: OverlayView;
  /** Hears the palette's chord on a page before the page does. */
  armKeys(page: WebContents): void;
  toggle(): void;
  /** From the app's menu, when the user may be in another window. */
  toggleCommandPalette(): void;
  /** Asks the strip for its tabs; `open` follows with them. */
  request(): void;
  open(tabs: PaletteTabs): Promise<void>;
  /** Gives the focus back to the active tab. */
  close(): void;
  dismiss(): void;
  select(id: string, text?: string): void;
  destroy(): void;
}

const IDLE_DESTROY_MS = 600_000;

export function createCommandPaletteManager(parts: TabWindowParts): CommandPaletteManager {
  const isMac = parts.context.platformString === 'darwin';
  let items: PaletteItem[] | null = null;
  /** Grows with every step towards an open palette and with every end of it. */
  let openings = 0;
  /** The request that waits for the strip's tabs. */
  let collecting = 0;

  const overlay = createOverlayView(parts, {
    name: 'command-palette',
    computeBounds: () => parts.overlays.menuOverlayBounds(),
    cardIn: paletteCard,
    onReady: sendItems,
    idleDestroyMs: IDLE_DESTROY_MS,
  });

  function sendItems(): void {
    if (!items) return;
    overlay.send('command-palette-open', { items, isMac, theme: parts.overlays.overlayTheme() });
  }

  function request(): void {
    collecting = ++openings;
    overlay.expectKeys();
    parts.firstTab.whenShown(() => parts.sendToRenderer('command-palette-collect'));
  }

  function dismiss(): void {
    openings++;
    overlay.detach();
    items = null;
  }

  function close(): void {
    if (!overlay.isOpen) return;
    dismiss();
    parts.focus.focusActiveTab();
  }

  function toggle(): void {
    if (overlay.isOpen) close();
    else request();
  }

  return {
    overlay,

    armKeys(page) {
      page.on('before-input-event', (event, input) => {
        if (!isPaletteChord(input, isMac)) return;
        event.preventDefault();
        if (!input.isAutoRepeat) toggle();
      });
    },
    toggle,
    toggleCommandPalette() {
      const { window } = parts;
      if (!overlay.isOpen && window && !window.isFocused()) {
        if (window.isMinimized()) window.restore();
        window.focus();
      }
      toggle();
    },
    request,

    async open(tabs) {
      if (collecting !== openings) return;
      const opening = ++openings;
      let built: PaletteItem[];
      try {
        built = buildPaletteCommands(await buildCommandPaletteContext(parts, tabs));
      } catch (error) {
        const data = { error: String(error) };
        parts.log('ERROR', 'command-palette: could not build the list', data);
        overlay.detach();
        return;
      }
      if (opening !== openings || !parts.window) return;
      parts.accountMenu.dismiss();
      parts.tabMenu.dismiss();
      items = built;
      if (!overlay.attach()) return;
      sendItems();
      overlay.focusSoon();
    },
    close,
    dismiss,

    select(id, text) {
      const item =
        id === PALETTE_LOG_FROM_TEXT_ID
          ? paletteLogFromTextToRun(items ?? [], text)
          : paletteItemToRun(items ?? [], id);
      if (!item) return;
      const { command } = item;
      close();
      const data = item.text ? { command, fromText: true } : { command };
      parts.log('INFO', 'command-palette: running', data);
      runPaletteCommand(parts, item);
    },
    destroy: () => overlay.destroy(),
  };
}
