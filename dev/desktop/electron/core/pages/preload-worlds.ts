import type { createCrossing } from './world-crossing';
import type { createWire } from './wire';

/*
 * The two functions here run in a page before its own scripts: one in the page's world, one in the
 * isolated world that belongs to the preload script. They travel as source text, so they may use
 * nothing from outside themselves.
 */

export interface PreloadFacts {
  /** Name of the function that hands text to the app. Only the isolated world has it. */
  transport: string;
  platform: string;
  arch: string;
  versions: Record<string, string>;
  arguments: string[];
  environment: Record<string, string>;
}

type Preload = (
  require: (name: string) => unknown,
  module: { exports: unknown },
  exports: unknown,
  process: unknown,
) => void;

/** In the page's world: takes what the preload script exposes and nothing else. */
export function runInPageWorld(crossing: typeof createCrossing): void {
  if (window !== window.top) return;
  const freeze = (item: unknown): unknown => {
    if (typeof item === 'object' && item !== null && !ArrayBuffer.isView(item)) {
      Object.values(item).forEach(freeze);
      Object.freeze(item);
    }
    return item;
  };
  window.addEventListener(
    'preload-meets-page',
    (event) => {
      event.stopImmediatePropagation();
      const node = (event as MouseEvent).relatedTarget;
      if (!node) return;
      crossing(node, 'to-page', 'to-preload').onExpose((name, api) => {
        if (name in window)
          throw new Error('Cannot bind an API on top of an existing property on the window object');
        Object.defineProperty(window, name, { value: freeze(api), enumerable: true });
      });
    },
    { once: true },
  );
}

/** In the isolated world: the modules that a preload script may ask for, then the script itself. */
export function runInPreloadWorld(
  crossing: typeof createCrossing,
  wireOf: typeof createWire,
  facts: PreloadFacts,
  preload: Preload,
): void {
  if (window !== window.top) return;
  type Listener = (event: object, ...args: unknown[]) => void;
  type IpcRenderer = Record<string, (channel: string, ...rest: never[]) => unknown>;
  type Reply = { resolve(value: unknown): void; reject(error: Error): void };

  const scope = globalThis as unknown as Record<string, (text: string) => void>;
  const transport = scope[facts.transport];
  if (!transport) throw new Error('This page has no way to the app');
  const wire = wireOf(
    (bytes) => (bytes as Uint8Array & { toBase64(): string }).toBase64(),
    (text) => (Uint8Array as unknown as { fromBase64(text: string): Uint8Array }).fromBase64(text),
  );

  const node = new EventTarget();
  window.dispatchEvent(new MouseEvent('preload-meets-page', { relatedTarget: node }));
  const page = crossing(node, 'to-preload', 'to-page');

  const listeners = new Map<string, { listener: Listener; call: Listener }[]>();
  const replies = new Map<number, Reply>();
  const knownFiles: { name: string; size: number; path: string }[] = [];
  // An answer that the document before this one still waited for finds no question here.
  let lastId = Math.floor(Math.random() * 2 ** 50);

  const cloned = (args: unknown[]): unknown[] => {
    try {
      return structuredClone(args);
    } catch {
      throw new Error('An object could not be cloned.');
    }
  };

  const emit = (channel: string, event: object, args: unknown[]): boolean => {
    const called = [...(listeners.get(channel) ?? [])];
    for (const { call } of called) {
      try {
        call.call(ipcRenderer, event, ...args);
      } catch (error) {
        reportError(error);
      }
    }
    return called.length > 0;
  };

  const add = (channel: string, listener: Listener, call = listener): IpcRenderer => {
    listeners.set(channel, [...(listeners.get(channel) ?? []), { listener, call }]);
    return ipcRenderer;
  };
  const remove = (channel: string, listener: Listener): IpcRenderer => {
    const left = [...(listeners.get(channel) ?? [])];
    const index = left.findLastIndex((entry) => entry.listener === listener);
    if (index >= 0) left.splice(index, 1);
    listeners.set(channel, left);
    return ipcRenderer;
  };

  const ipcRenderer: IpcRenderer = {
    on: (channel: string, listener: Listener) => add(channel, listener),
    addListener: (channel: string, listener: Listener) => add(channel, listener),
    once: (channel: string, listener: Listener) =>
      add(channel, listener, (event, ...args) => {
        remove(channel, listener);
        listener(event, ...args);
      }),
    off: remove,
    removeListener: remove,
    removeAllListeners: (channel?: string) => {
      if (channel === undefined) listeners.clear();
      else listeners.delete(channel);
      return ipcRenderer;
    },
    listenerCount: (channel: string) => listeners.get(channel)?.length ?? 0,
    send: (channel: string, ...args: unknown[]) => {
      transport(wire.write(['send', 0, channel, cloned(args)]));
    },
    invoke: (channel: string, ...args: unknown[]) =>
      new Promise((resolve, reject) => {
        const text = wire.write(['invoke', ++lastId, channel, cloned(args)]);
        replies.set(lastId, {
          resolve,
          reject: (error) =>
            reject(new Error(`Error invoking remote method '${channel}': ${error.message}`)),
        });
        transport(text);
      }),
  };

  // The app calls this by name in the isolated world.
  Object.defineProperty(globalThis, `${facts.transport}Receive`, {
    value: (text: string) => {
      const [kind, id, channel, value] = wire.read(text) as [string, number, string, unknown];
      if (kind === 'send') {
        emit(channel, { sender: ipcRenderer, ports: [] }, value as unknown[]);
      } else if (kind === 'files') {
        knownFiles.push(...(value as typeof knownFiles));
      } else {
        const reply = replies.get(id);
        replies.delete(id);
        if (kind === 'reply') reply?.resolve(value);
        else reply?.reject(new Error(String(value)));
      }
    },
  });

  const modules: Record<string, unknown> = {
    electron: {
      ipcRenderer,
      contextBridge: {
        exposeInMainWorld: (name: string, api: unknown) => page.expose(name, api),
      },
      webUtils: {
        getPathForFile: (file: unknown) => {
          if (!(file instanceof File))
            throw new TypeError("Failed to execute 'getPathForFile': parameter 1 is not a 'File'.");
          const known = knownFiles.findLast(
            ({ name, size }) => name === file.name && size === file.size,
          );
          return known?.path ?? '';
        },
      },
    },
  };
  const require = (name: string): unknown => {
    const found = modules[name.replace(/^electron\/renderer$/, 'electron')];
    if (!found) throw new Error(`module not found: ${name}`);
    return found;
  };
  const module = { exports: {} };
  preload(require, module, module.exports, {
    type: 'renderer',
    platform: facts.platform,
    arch: facts.arch,
    versions: facts.versions,
    argv: facts.arguments,
    env: facts.environment,
    contextIsolated: true,
    sandboxed: true,
  });
}
