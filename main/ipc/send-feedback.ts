import { getChannel, isManagedBuild } from '@main/shared/build-identity';
import { handle } from '@main/shared/registration';
import { appsForSelection } from '@main/shell/app-mode/app-mode';
import type { IpcContext } from '@main/shell/contexts';
import { app } from 'electron';
import os from 'node:os';

/** What the support team is told of the app with each feedback. */
export function register(context: Pick<IpcContext, 'appMode' | 'capabilities'>): void {
  handle('feedback-get-context', () => ({
    version: app.getVersion(),
    channel: getChannel(),
    osName: os.type(),
    osVersion: os.release(),
    arch: process.arch,
    // The app mode is chosen only after the handlers are there.
    apps: appsForSelection({
      mode: context.appMode,
      documentEditor: context.capabilities.documentEditor,
    }),
    managed: isManagedBuild(),
    runtimeVersion: process.versions.electron,
  }));
}
