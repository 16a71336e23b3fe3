import { keepVisible } from '@main/shared/windows/placement';
import { BrowserWindow, screen, type Rectangle } from 'electron';

/** What people take hold of a window by lies at its top. */
const GRIP_HEIGHT = 40;

const overlap = (one: Rectangle, other: Rectangle): boolean =>
  one.x < other.x + other.width &&
  other.x < one.x + one.width &&
  one.y < other.y + other.height &&
  other.y < one.y + one.height;

function isWithinReach(window: BrowserWindow): boolean {
  const grip = { ...window.getBounds(), height: GRIP_HEIGHT };
  return screen.getAllDisplays().some(({ workArea }) => overlap(workArea, grip));
}

/**
 * Brings back what lies on no display any more. Systems do so only with windows that are in sight: one that
 * was closed into the tray on a monitor that is unplugged since would open where nobody sees it.
 */
export function followDisplays(): void {
  const bringBack = (): void => {
    for (const window of BrowserWindow.getAllWindows()) {
      const hasPlace = !window.isMinimized() && !window.isMaximized() && !window.isFullScreen();
      if (hasPlace && !isWithinReach(window)) keepVisible(window);
    }
  };
  screen.on('display-removed', bringBack);
  screen.on('display-metrics-changed', bringBack);
}
