import { relaunchApp } from '@main/shared/relaunch';
import { AppImageUpdater } from 'electron-updater';
import { chmodSync, copyFileSync, renameSync, rmSync } from 'node:fs';

/**
 * Replaces the running file in one step and under its own name: a full disk leaves the old app, and
 * links, shortcuts and the start at login go on leading to it.
 */
export class SafeAppImageUpdater extends AppImageUpdater {
  protected override doInstall({ isForceRunAfter }: { isForceRunAfter: boolean }): boolean {
    const [installed, downloaded] = [process.env.APPIMAGE, this.installerPath];
    if (!installed || !downloaded) throw new Error('APPIMAGE names no file to replace');
    const beside = `${installed}.update`;
    try {
      copyFileSync(downloaded, beside);
      chmodSync(beside, 0o755);
      renameSync(beside, installed);
    } catch (error) {
      rmSync(beside, { force: true });
      throw error;
    }
    rmSync(downloaded, { force: true });
    if (isForceRunAfter) relaunchApp();
    return true;
  }
}
