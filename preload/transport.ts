import { ipcRenderer, webUtils, type IpcRendererEvent } from 'electron';
import type { Transport } from '@common/bridge/create';
import type { LocalFile } from '@common/bridge/operation';
import type { Platform } from '@common/shell/records';

function pathOf(file: LocalFile): string | null {
  try {
    // Throws for what is no `File`, and answers "" for one that isn't on the disk.
    return webUtils.getPathForFile(file as File) || null;
  } catch {
    return null;
  }
}

export const transport: Transport = {
  pathOf,
  send: (channel, ...args) => ipcRenderer.send(channel, ...args),
  request: (channel, ...args) => ipcRenderer.invoke(channel, ...args),
  listen(channel, listener) {
    // The event object stays here: it gives access to all of the app's messages.
    const received = (_event: IpcRendererEvent, payload: unknown) => listener(payload);
    ipcRenderer.on(channel, received);
    return () => ipcRenderer.removeListener(channel, received);
  },
  removeAllListeners: (channel) => ipcRenderer.removeAllListeners(channel),
};

/** The app is built for these three only. */
export const platform = process.platform as Platform;
