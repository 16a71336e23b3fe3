import { getChannel, isManagedBuild } from '@main/shared/build-identity';
import { handle } from '@main/shared/registration';
import { appsForSelection } from '@main/shell/app-mode/app-mode';
import type { IpcContext } from '@main/shell/contexts';
import { app } from 'electron';
import os from 'node:os';

/** What the support team is told of the app with each feedback. */
export function register({
  appMode,
  capabilities,
}: Pick<IpcContext, 'appMode' | 'capabilities'>): void {
  handle('feedback-get-context', () => ({
    version: app.getVersion(),
    channel: getChannel(),
    osName: os.type(),
    osVersion: os.release(),
    arch: process.arch,
    apps: appsForSelection({ mode: appMode, documentEditor: capabilities.documentEditor }),
    managed: isManagedBuild(),
    runtimeVersion: process.versions.electron,
  }));
}
