import { ipcRenderer, webUtils, type IpcRendererEvent } from 'electron';
import type { Transport } from '@common/bridge/create';
import type { LocalFile } from '@common/bridge/operation';
import { messageOf } from '@common/errors/message-of';
import type { Platform } from '@common/shell/records';

function pathOf(file: LocalFile): string | null {
  try {
    // Throws for what is no `File`, and answers "" for one that isn't on the disk.
    return webUtils.getPathForFile(file as File) || null;
  } catch {
    return null;
  }
}

/** Electron puts these words before the reason, which pages show to people. */
const REFUSAL = /^Error invoking remote method '[^']*': (?:\w*Error: )?/;

async function request(channel: string, ...args: unknown[]): Promise<unknown> {
  try {
    return await ipcRenderer.invoke(channel, ...args);
  } catch (error) {
    throw new Error(messageOf(error).replace(REFUSAL, ''), { cause: error });
  }
}

export const transport: Transport = {
  pathOf,
  request,
  send: (channel, ...args) => ipcRenderer.send(channel, ...args),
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
