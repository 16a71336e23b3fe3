import type { Stand } from '@main/shared/windows/stand';
import { localPagePreferences } from '@main/shared/windows/local-page';
import type { BrowserWindowConstructorOptions } from 'electron';
import type { SmallWindowsHost } from './small-windows';
import type { WindowLook } from './window-table';

export interface WindowPlace {
  x: number;
  y: number;
  height?: number;
  stand: Stand;
}

export type WindowOptionsHost = Pick<
  SmallWindowsHost,
  'platformString' | 'getWindowBackgroundColor' | 'getWindowIconPath'
>;

export function windowOptions(
  look: WindowLook,
  { x, y, height, stand }: WindowPlace,
  host: WindowOptionsHost,
): BrowserWindowConstructorOptions {
  const isFree = look.sizing === 'free';
  const isMac = host.platformString === 'darwin';
  const isInTaskbar =
    look.taskbar === 'always' || (look.taskbar === 'unless modal' && !stand.modal);
  return {
    ...look.size,
    ...(height ? { height } : {}),
    x,
    y,
    title: `${look.title} - Lumivane Desktop`,
    icon: host.getWindowIconPath(),
    backgroundColor: host.getWindowBackgroundColor(),
    show: false,
    ...(isMac && look.hasMacFrame
      ? { titleBarStyle: 'hidden', trafficLightPosition: { x: -20, y: -20 } }
      : { frame: false }),
    ...(isMac && look.isQuick ? { type: 'panel' } : {}),
    resizable: look.sizing !== undefined,
    minimizable: isFree,
    maximizable: isFree,
    fullscreenable: look.fullscreenable ?? true,
    skipTaskbar: !isInTaskbar,
    ...stand,
    webPreferences: localPagePreferences(),
  };
}
