import { BUILD_CONFIG } from '@common/build-config';
import { clearBrowserCache } from '@main/accounts/clear-browser-cache';
import { dialog } from 'electron';
import { openExternalSafe } from '@main/shared/external-links';
import type { MenusHost } from './app-menus';
import type { MenuItems } from '@main/shared/menus/menu-groups';

export function buildHelpItems({ running, smallWindows }: MenusHost): MenuItems {
  return [
    { label: 'Learn More', click: () => openExternalSafe(BUILD_CONFIG.defaultSite, 'menu:learn') },
    {
      label: 'Lumivane Desktop Help',
      click: () => openExternalSafe(BUILD_CONFIG.helpPage, 'menu:help'),
    },
    { label: 'Clear Cache and Reload', click: () => void clearCacheAndReload(running) },
    { type: 'separator' },
    { label: 'Send Feedback…', click: () => smallWindows.showSendFeedback() },
    { label: 'Report a Problem…', click: () => smallWindows.showReportProblem() },
  ];
}

async function clearCacheAndReload(running: MenusHost['running']): Promise<void> {
  const { failed } = await clearBrowserCache(running);
  const { timerAppWindowManager } = running;
  if (timerAppWindowManager?.isValid()) {
    timerAppWindowManager.window?.webContents.reloadIgnoringCache();
  }
  if (failed.length === 0) return;
  dialog.showErrorBox(
    'Clear Cache and Reload',
    `The cache could not be cleared for ${failed.join(', ')}. The details are in the log.`,
  );
}
