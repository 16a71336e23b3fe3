import { changedKeysOf } from '@common/settings/patch';
import type { IpcContext } from '@main/shell/contexts';
import {
  applyShortcuts,
  followSettingsChange,
  type SettingsContext,
} from '@main/shell/settings/apply-change';
import {
  appFlags,
  type LaunchContext,
  relaunchNow,
  saveAppMode,
  saveAppSelection,
} from '@main/shell/settings/next-launch';
import { PendingEdits } from '@main/shell/settings/pending-edits';
import { followShortcutRecording } from '@main/shell/settings/shortcut-recording';
import { type ThemeContext, ThemeFollower } from '@main/shell/settings/theme-follower';
import { powerMonitor } from 'electron';
import { handle, listen } from '@main/shared/registration';

type Context = SettingsContext &
  LaunchContext &
  ThemeContext &
  Pick<IpcContext, 'getShortcutStatus' | 'powerProfileManager'>;

/** Settings that pages changed, and how the app runs. */
export function register(context: Context): void {
  const pendingEdits = new PendingEdits(context);
  const themeFollower = new ThemeFollower(context);

  listen('settings-changed', ({ sender }, change) =>
    followSettingsChange(context, changedKeysOf(change), sender),
  );
  listen('settings-pending-edits', ({ sender }, edits) => pendingEdits.remember(sender, edits));
  listen('settings-theme-changed', ({ sender }, theme) => themeFollower.follow(sender, theme));
  listen('settings-shortcuts-changed', (_event, shortcuts) =>
    applyShortcuts(context, shortcuts ?? {}),
  );
  listen('settings-shortcut-recording', ({ sender }, isRecording) =>
    followShortcutRecording(sender, isRecording),
  );

  handle('get-shortcut-status', () => context.getShortcutStatus());
  handle('get-idle-time', () => powerMonitor.getSystemIdleTime());
  handle('get-power-profile', () => context.powerProfileManager?.profile ?? null);

  handle('get-app-flags', () => appFlags(context));
  handle('set-app-mode', (_event, mode) => saveAppMode(context, mode));
  handle('set-app-selection', (_event, apps) => saveAppSelection(context, apps));
  handle('app-relaunch', () => relaunchNow(context));
}
