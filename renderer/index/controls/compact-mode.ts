import { messageOf } from '@common/errors/message-of';
import { pause } from '@shared/page/pause';
import { useLogger } from '@shared/page/useLogger';
import { useSettingsStore } from '@shared/settings/settings-store';
import { reactive, readonly, watch } from 'vue';
import { onPageEvent, sendPageEvent } from '../page-events';

const COMPACT_SIZE = [205, 130] as const;
const SMALLEST_FULL_SIZE = [800, 600] as const;

const FADE_MS = 200;
/** What the system needs to give a window its new size. */
const RESIZE_MS = 100;
const LEAVING_LIMIT_MS = 1500;

const look = reactive({
  /** Only the main timer shows. */
  isSmall: false,
  /** What compact mode hides is on its way out, or in. */
  isFading: false,
});

/** How the page looks just now; the setting changes once the window has followed. */
export const windowLook = readonly(look);

/** While the window becomes a chip, or a full window again. */
let change: Promise<void> | undefined;

/**
 * Turns the window into a chip that floats above others, and back, whenever the page's events ask
 * for it. Requests that come while one is carried out are ignored.
 */
export function useCompactMode(): void {
  const { desktop } = window;
  const settings = useSettingsStore();
  let fullSize: readonly [width: number, height: number] | undefined;

  async function save(isCompact: boolean): Promise<void> {
    settings.compactMode = isCompact;
    try {
      await settings.saveSingleField('compactMode', isCompact);
    } catch (error) {
      const data = { error: messageOf(error) };
      void useLogger().error('WindowActions', 'Error saving compact mode', data);
    }
  }

  async function enter(): Promise<void> {
    const wasMaximized = await desktop.isMaximized();
    look.isFading = true;
    await pause(FADE_MS);
    look.isSmall = true;
    if (wasMaximized) {
      desktop.unmaximizeWindow();
      await pause(RESIZE_MS);
    }
    const bounds = await desktop.getWindowBounds();
    // A window that was closed as a chip may have opened as small as that.
    const [width, height] = SMALLEST_FULL_SIZE;
    if (bounds) fullSize = [Math.max(bounds.width, width), Math.max(bounds.height, height)];
    desktop.setWindowMinSize(...COMPACT_SIZE);
    desktop.setWindowSize(...COMPACT_SIZE);
    desktop.setWindowResizable(false);
    desktop.setWindowButtonVisibility(false);
    desktop.setAlwaysOnTop(true);
    desktop.setSkipTaskbar(false);
    void save(true);
  }

  async function leave(): Promise<void> {
    desktop.setWindowResizable(true);
    desktop.setAlwaysOnTop(settings.stayOnTop);
    desktop.setSkipTaskbar(false);
    desktop.setWindowMinSize(...SMALLEST_FULL_SIZE);
    desktop.setWindowButtonVisibility(true);
    if (fullSize) desktop.setWindowSize(...fullSize);
    desktop.ensureWindowVisible();
    await pause(RESIZE_MS);
    look.isSmall = false;
    // Drawn once while it can't be seen, so that it fades in.
    await pause(10);
    look.isFading = false;
    await pause(FADE_MS);
    void save(false);
  }

  function begin(toCompact: boolean): void {
    if (change || look.isSmall === toCompact) return;
    change = (toCompact ? enter() : leave()).finally(() => (change = undefined));
  }

  onPageEvent('enter-compact-mode', () => begin(true));
  onPageEvent('exit-compact-mode', () => begin(false));
}

/** Before a dialog, which has no room in the chip. Goes on after a while in any case. */
export async function leaveCompactMode(): Promise<void> {
  const settings = useSettingsStore();
  // It hears no requests meanwhile.
  await change?.catch(() => {});
  if (!settings.compactMode) return;
  const left = new Promise<void>((resolve) => {
    const stop = watch(
      () => settings.compactMode,
      () => {
        stop();
        resolve();
      },
    );
    setTimeout(stop, LEAVING_LIMIT_MS);
  });
  sendPageEvent('exit-compact-mode');
  await Promise.race([left, pause(LEAVING_LIMIT_MS)]);
}
