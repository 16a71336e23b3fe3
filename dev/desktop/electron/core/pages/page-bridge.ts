import { Buffer } from 'node:buffer';
import { statSync } from 'node:fs';
import path from 'node:path';
import { post } from '../channel';
import type { PageChannel } from '../channel';
import type { Frames } from './frames';
import { ipcMain } from './ipc-main';
import { pageWorldSource, preloadWorldSource } from './preload-source';
import { createWire } from './wire';

const transport = 'messageTheApp';
const world = 'preload';

const wire = createWire(
  (bytes) => Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength).toString('base64'),
  (text) => new Uint8Array(Buffer.from(text, 'base64')),
);

type PageMessage = ['send' | 'invoke', number, string, unknown[]];

/**
 * Carries messages between the app and a page's preload script. The browser gives the way to the
 * app to the script's isolated world alone; the page itself never sees it.
 */
export class PageBridge {
  readonly #channel: PageChannel;
  readonly #frames: Frames;
  readonly #page: Electron.WebContents;
  #isOver = false;

  constructor(options: {
    channel: PageChannel;
    frames: Frames;
    page: Electron.WebContents;
    preload: string;
    extraArguments: string[];
  }) {
    this.#channel = options.channel;
    this.#frames = options.frames;
    this.#page = options.page;
    const source = preloadWorldSource(options.preload, {
      transport,
      platform: process.platform,
      arch: process.arch,
      versions: process.versions as Record<string, string>,
      arguments: options.extraArguments,
      environment: {},
    });
    const { channel } = options;
    channel.on('Runtime.bindingCalled', (call: { name: string; payload: string }) => {
      if (call.name === transport && !this.#isOver)
        this.#receive(wire.read(call.payload) as PageMessage);
    });
    post(channel, 'Runtime.addBinding', { name: transport, executionContextName: world });
    post(channel, 'Page.addScriptToEvaluateOnNewDocument', { source: pageWorldSource() });
    post(channel, 'Page.addScriptToEvaluateOnNewDocument', { source, worldName: world });
  }

  /** Whatever the page still says goes unheard. */
  end(): void {
    this.#isOver = true;
  }

  send(channel: string, args: unknown[]): void {
    this.#deliver(wire.write(['send', 0, channel, cloned(args)]));
  }

  /** Files that a person is about to hand to the page; only the system knows where they lie. */
  announceFiles(paths: string[]): void {
    const files = paths.map((file) => ({
      name: path.basename(file),
      size: statSync(file).size,
      path: file,
    }));
    this.#deliver(wire.write(['files', 0, '', files]));
  }

  #receive([kind, id, channel, args]: PageMessage): void {
    const { main: frame } = this.#frames;
    const event = {
      type: 'frame',
      sender: this.#page,
      senderFrame: frame,
      frameId: frame.routingId,
      processId: frame.processId,
      reply: (replyChannel: string, ...values: unknown[]) => this.send(replyChannel, values),
    } as unknown as Electron.IpcMainEvent & Electron.IpcMainInvokeEvent;
    if (kind === 'send') {
      ipcMain.emit(channel, event, ...args);
      return;
    }
    ipcMain
      .answer(channel, event, args)
      .then((value) => wire.write(['reply', id, '', cloned(value)]))
      .catch((error: unknown) => {
        console.error(`Error occurred in handler for '${channel}':`, error);
        return wire.write(['failure', id, '', String(error)]);
      })
      .then((text) => this.#deliver(text))
      .catch(() => undefined);
  }

  /** A page that is between two documents has nobody to listen. */
  #deliver(text: string): void {
    const contextId = this.#frames.main.contexts.get(world);
    if (contextId === undefined) return;
    const expression = `${transport}Receive(${JSON.stringify(text)})`;
    post(this.#channel, 'Runtime.evaluate', { expression, contextId, silent: true });
  }
}

function cloned<Value>(value: Value): Value {
  try {
    return structuredClone(value);
  } catch {
    throw new Error('An object could not be cloned.');
  }
}
