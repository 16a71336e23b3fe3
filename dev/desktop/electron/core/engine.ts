import { spawn } from 'node:child_process';
import type { ChildProcess } from 'node:child_process';
import { existsSync, mkdirSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import type { Readable, Writable } from 'node:stream';
import { BlockingPipe } from './blocking-pipe';
import { browserEnvironment } from './browser-environment';
import { untilStarted } from './browser-start';
import { LateChannel, post } from './channel';
import type { PageChannel } from './channel';
import { requireChromium } from '../../../chromium.mjs';
import { firstDocument } from './first-document';
import { chromiumArguments } from './chromium-arguments';
import type { ChromiumOptions } from './chromium-arguments';
import { DevToolsPipe } from './devtools-pipe';

const CLOSE_LIMIT_MS = 3000;

/** A page's own target: its channel can be used at once, the rest is known when it exists. */
export interface EnginePage {
  channel: PageChannel;
  targetId: Promise<string>;
  /** Called once, when the page is gone for whatever reason. */
  onGone(listener: () => void): void;
}

interface TargetInfo {
  targetId: string;
  type: string;
  url: string;
  openerId?: string;
  browserContextId?: string;
  canAccessOpener: boolean;
}

interface Attached {
  sessionId: string;
  targetInfo: TargetInfo;
  waitingForDebugger: boolean;
}

export interface PopUp {
  openerTargetId: string;
  page: EnginePage;
  /** Pages that can reach each other live in one process. */
  sharesProcess: boolean;
}

class PageRecord implements EnginePage {
  readonly late = new LateChannel();
  readonly targetId: Promise<string>;
  #resolveTarget: (targetId: string) => void = () => undefined;
  #gone = false;
  readonly #goneListeners: (() => void)[] = [];

  constructor() {
    this.targetId = new Promise((resolve) => (this.#resolveTarget = resolve));
  }

  get channel(): PageChannel {
    return this.late;
  }

  attach(targetId: string, channel: PageChannel): void {
    this.#resolveTarget(targetId);
    this.late.connect(channel);
  }

  onGone(listener: () => void): void {
    if (this.#gone) listener();
    else this.#goneListeners.push(listener);
  }

  end(): void {
    this.#gone = true;
    for (const listener of this.#goneListeners.splice(0)) listener();
  }
}

/**
 * The one Chromium of this run. Pages are driven over a pipe of their own; whoever wants to look
 * on (the view, a test with `playwright-core`) attaches as a second client at `endpoint()`.
 */
export class Engine {
  readonly browser: PageChannel;
  /** Fails when the browser ends before it has answered at all. */
  readonly started: Promise<void>;
  readonly #process: ChildProcess;
  readonly #pipe: DevToolsPipe;
  readonly #profile: string;
  readonly #ended: Promise<void>;
  readonly #expected = new Map<string, PageRecord>();
  readonly #pages = new Map<string, PageRecord>();
  readonly #popUpListeners = new Set<(popUp: PopUp) => void>();
  readonly #targetIds = new Set<string>();
  /** Opened before anybody asks; the first window takes it. */
  #firstPage: EnginePage | undefined;
  #lastPage = 0;

  constructor(options: ChromiumOptions) {
    this.#profile = options.profile;
    mkdirSync(options.profile, { recursive: true });
    rmSync(this.#portFile, { force: true });
    this.#process = spawn(requireChromium(), chromiumArguments(options), {
      env: browserEnvironment(options.profile),
      // The last one only tells by its end that the process is gone.
      stdio: ['ignore', 'ignore', 'pipe', 'pipe', 'pipe', 'pipe'],
    });
    this.#ended = new Promise((resolve) => {
      this.#process.on('exit', () => {
        for (const page of this.#pages.values()) page.end();
        resolve();
      });
      this.#process.on('error', () => resolve());
    });
    const [, , , output, input] = this.#process.stdio;
    this.#pipe = new DevToolsPipe(output as Writable, input as Readable);
    this.browser = this.#pipe.browser;
    this.browser.on('Target.attachedToTarget', (attached: Attached) => this.#attached(attached));
    this.browser.on('Target.detachedFromTarget', ({ sessionId }: { sessionId: string }) => {
      this.#pipe.dropSession(sessionId);
      this.#pages.get(sessionId)?.end();
      this.#pages.delete(sessionId);
    });
    const firstAnswer = this.browser.send('Target.setAutoAttach', {
      autoAttach: true,
      waitForDebuggerOnStart: true,
      flatten: true,
      filter: [{ type: 'page' }],
    });
    this.started = untilStarted(this.#process, firstAnswer);
    this.started.catch(() => undefined);
    this.#firstPage = this.openPage();
  }

  get processId(): number {
    return this.#process.pid ?? 0;
  }

  openPage(contextId?: Promise<string>): EnginePage {
    const first = this.#firstPage;
    if (!contextId && first) {
      this.#firstPage = undefined;
      return first;
    }
    const page = new PageRecord();
    const url = firstDocument(++this.#lastPage);
    this.#expected.set(url, page);
    const create = async (): Promise<void> => {
      const browserContextId = await contextId;
      await this.browser.send('Target.createTarget', { url, newWindow: true, browserContextId });
    };
    create().catch(() => {
      this.#expected.delete(url);
      page.end();
    });
    return page;
  }

  onPopUp(listener: (popUp: PopUp) => void): void {
    this.#popUpListeners.add(listener);
  }

  /** Where a DevTools client attaches. */
  async endpoint(): Promise<string> {
    for (;;) {
      // The file is there a moment before its text.
      const port =
        existsSync(this.#portFile) && readFileSync(this.#portFile, 'utf8').split('\n')[0];
      if (port) return `http://127.0.0.1:${port}`;
      if (this.#process.exitCode !== null) throw new Error('Chromium has ended');
      await new Promise((resolve) => setTimeout(resolve, 10));
    }
  }

  /** A further channel to a page, beside the app's own. */
  async openChannel(targetId: string): Promise<PageChannel> {
    const { sessionId } = await this.browser.send<{ sessionId: string }>('Target.attachToTarget', {
      targetId,
      flatten: true,
    });
    return this.#pipe.session(sessionId);
  }

  /** Ends in order, so that cookies and local storage reach the disk. */
  async close(): Promise<void> {
    post(this.browser, 'Browser.close');
    const timer = setTimeout(() => this.#process.kill('SIGKILL'), CLOSE_LIMIT_MS);
    await this.#ended;
    clearTimeout(timer);
  }

  /**
   * As `close`, while nothing else in this process runs. First `finish` can ask for what has to be
   * kept. False where the system doesn't let us hold a pipe that way.
   */
  closeAtOnce(finish: (pipe: BlockingPipe) => void): boolean {
    const [commands, messages, life] = this.#process.stdio.slice(3).map(fileOf);
    const hasUnsent = (this.#process.stdio[3] as Writable).writableLength > 0;
    if (commands === undefined || messages === undefined || life === undefined || hasUnsent)
      return false;
    this.#pipe.readRest();
    const pipe = new BlockingPipe({ commands, messages, life }, CLOSE_LIMIT_MS);
    finish(pipe);
    pipe.ask('Browser.close');
    if (!pipe.waitForEnd()) this.#process.kill('SIGKILL');
    return true;
  }

  get #portFile(): string {
    return join(this.#profile, 'DevToolsActivePort');
  }

  #attached({ sessionId, targetInfo }: Attached): void {
    const { targetId, url, openerId, canAccessOpener } = targetInfo;
    // A further channel to a page that is already ours.
    if (this.#targetIds.has(targetId)) return;
    const channel = this.#pipe.session(sessionId);
    const page = this.#expected.get(url) ?? (openerId ? new PageRecord() : undefined);
    if (!page && url === '') {
      // The browser's own answer to a link that opens elsewhere. The app gives its own.
      post(channel, 'Runtime.runIfWaitingForDebugger');
      post(channel, 'Page.close');
      return;
    }
    if (!page) {
      // Another client opened it for itself.
      post(channel, 'Runtime.runIfWaitingForDebugger');
      channel.close();
      return;
    }
    this.#expected.delete(url);
    this.#targetIds.add(targetId);
    this.#pages.set(sessionId, page);
    page.onGone(() => this.#targetIds.delete(targetId));
    page.attach(targetId, channel);
    if (!openerId) return;
    const popUp = { openerTargetId: openerId, page, sharesProcess: canAccessOpener };
    for (const listener of this.#popUpListeners) listener(popUp);
  }
}

/** Node keeps the number of an open pipe to itself, and Windows has none. */
function fileOf(pipe: unknown): number | undefined {
  const number = (pipe as { _handle?: { fd?: number } } | null)?._handle?.fd ?? -1;
  return number >= 0 ? number : undefined;
}

let running: Engine | undefined;
const startListeners: ((engine: Engine) => void)[] = [];

export function onEngineStart(listener: (engine: Engine) => void): void {
  startListeners.push(listener);
  if (running) listener(running);
}

/**
 * Gives the pages of this process a browser. Without it (in unit tests) every page is an empty
 * document: it loads whatever it is told to at once, and scripts answer undefined.
 */
export function startEngine(options: ChromiumOptions): Engine {
  if (running) return running;
  running = new Engine(options);
  for (const listener of startListeners) listener(running);
  return running;
}

export const currentEngine = (): Engine | undefined => running;

export async function stopEngine(): Promise<void> {
  const engine = running;
  running = undefined;
  await engine?.close();
}

export function engineEndpoint(): Promise<string> {
  if (!running) return Promise.reject(new Error('No browser runs'));
  return running.endpoint();
}

/** A DevTools channel to one page, for screencasts and the like. The page keeps its own. */
export function openPageChannel(targetId: string): Promise<PageChannel> {
  if (!running) return Promise.reject(new Error('No browser runs'));
  return running.openChannel(targetId);
}
