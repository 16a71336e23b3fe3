import type { Stand } from '@main/shared/windows/stand';
import { localPagePreferences } from '@main/shared/windows/local-page';
import type { WindowSize } from '@main/shared/windows/placement';
import type { BrowserWindowConstructorOptions, Rectangle } from 'electron';
import type { SmallWindowsHost } from './small-windows';
import type { WindowLook } from './window-table';

export interface WindowPlace {
  place: WindowSize & Rectangle;
  stand: Stand;
}

export type WindowOptionsHost = Pick<
  SmallWindowsHost,
  'platformString' | 'getWindowBackgroundColor' | 'getWindowIconPath'
>;

export function windowOptions(
  look: WindowLook,
  { place, stand }: WindowPlace,
  host: WindowOptionsHost,
): BrowserWindowConstructorOptions {
  const isFree = look.sizing === 'free';
  const isMac = host.platformString === 'darwin';
  const isInTaskbar =
    look.taskbar === 'always' || (look.taskbar === 'unless modal' && !stand.modal);
  return {
    ...place,
    title: `${look.title} - Lumivane Desktop`,
    icon: host.getWindowIconPath(),
    backgroundColor: host.getWindowBackgroundColor(),
    show: false,
    ...(isMac && look.hasMacFrame
      ? { titleBarStyle: 'hidden', trafficLightPosition: { x: -20, y: -20 } }
      : { frame: false }),
    ...(isMac && look.isQuick ? { type: 'panel' } : {}),
    resizable: look.sizing !== undefined,
    // Nobody could bring it back, and its parent would stay blocked.
    minimizable: isFree && (isInTaskbar || !stand.modal),
    maximizable: isFree,
    fullscreenable: look.fullscreenable ?? true,
    skipTaskbar: !isInTaskbar,
    ...stand,
    webPreferences: localPagePreferences(),
  };
}
