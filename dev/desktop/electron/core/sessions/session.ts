import { EventEmitter } from 'node:events';
import { getPath } from '../app/app-folders';
import { requireReady } from '../app/readiness';
import type { BlockingPipe } from '../blocking-pipe';
import { post } from '../channel';
import type { PageChannel } from '../channel';
import type { BrowserCookie } from './cookie-format';
import { BrowserJar, MemoryJar } from './cookie-jars';
import type { CookieJar } from './cookie-jars';
import { Cookies } from './cookies';
import { receiveDownloads } from './downloads';
import { currentEngine } from '../engine';
import type { Engine, EnginePage } from '../engine';
import { PartitionFiles } from './partition-files';
import { HttpCache } from './http-cache';
import { Permissions } from './permissions';
import { StoredItemsKeeper } from './stored-items';
import { userAgent } from '../app/user-agent';
import { WebRequest } from './web-request';

const sessions = new Map<string, Session>();

/** Electron's names of the stores and, where they differ, the browser's. */
const storeNames: Record<string, string> = {
  cachestorage: 'cache_storage',
  serviceworkers: 'service_workers',
  shadercache: 'shader_cache',
  localstorage: 'local_storage',
  indexdb: 'indexeddb',
  filesystem: 'file_systems',
};

/** Told of each new session, before anybody else can use it. */
let announceSession: (session: Session) => void = () => undefined;

export function onNewSession(listener: (session: Session) => void): void {
  announceSession = listener;
}

/** One partition: its cookies, storage, request hooks and permissions. */
export class Session extends EventEmitter {
  readonly partition: string;
  readonly webRequest = new WebRequest();
  readonly permissions = new Permissions();
  readonly httpCache = new HttpCache();
  readonly cookies: Cookies;
  readonly #files: PartitionFiles | undefined;
  readonly #items: StoredItemsKeeper | undefined;
  /** The cookies of a process without a browser. */
  readonly #memory = new MemoryJar();
  readonly #channels = new Set<PageChannel>();
  #engine: Engine | undefined;
  #context: Promise<string> | undefined;
  #contextId: string | undefined;
  #userAgent: string | undefined;

  constructor(partition: string) {
    super();
    this.partition = partition;
    if (partition.startsWith('persist:')) {
      this.#files = new PartitionFiles(getPath('userData'), partition.slice('persist:'.length));
      this.#items = new StoredItemsKeeper(this.#files);
    }
    this.cookies = new Cookies(
      () => this.#cookieJar(),
      this.#files && ((cookies) => this.#files?.writeCookies(cookies)),
    );
  }

  static fromPartition(partition: string): Session {
    requireReady('Session can only be received when app is ready');
    const known = sessions.get(partition);
    if (known) return known;
    const session = new Session(partition);
    sessions.set(partition, session);
    announceSession(session);
    return session;
  }

  static get defaultSession(): Session {
    return Session.fromPartition('');
  }

  /** The browser context of this partition; the default session is Chromium's own profile. */
  browserContext(engine: Engine): Promise<string> | undefined {
    if (this.#engine !== engine) {
      this.#engine = engine;
      this.#context = this.partition ? this.#createContext(engine) : undefined;
      receiveDownloads(engine, this, this.#context);
    }
    return this.#context;
  }

  /** Follows what a page of this session stores. */
  watchPage(page: EnginePage): void {
    const { channel } = page;
    this.#items?.watch(channel);
    this.#channels.add(channel);
    page.onGone(() => this.#channels.delete(channel));
  }

  setPermissionRequestHandler(
    handler: Parameters<Electron.Session['setPermissionRequestHandler']>[0],
  ): void {
    this.permissions.requestHandler = handler;
  }

  setPermissionCheckHandler(
    handler: Parameters<Electron.Session['setPermissionCheckHandler']>[0],
  ): void {
    this.permissions.checkHandler = handler;
  }

  getUserAgent(): string {
    return this.#userAgent ?? userAgent.fallback;
  }

  setUserAgent(text: string): void {
    this.#userAgent = text;
  }

  isPersistent(): boolean {
    return this.partition === '' || this.#files !== undefined;
  }

  getStoragePath(): string | null {
    return this.isPersistent() ? getPath('userData') : null;
  }

  /** The desktop has no proxy. */
  resolveProxy(_address: string): Promise<string> {
    return Promise.resolve('DIRECT');
  }

  async clearCache(): Promise<void> {
    this.httpCache.clear();
    await this.#askPage('Network.clearBrowserCache');
  }

  async clearStorageData(options: Electron.ClearStorageDataOptions = {}): Promise<void> {
    const { storages, origin } = options;
    if (!storages || storages.includes('cookies')) await this.cookies.removeAll();
    if (!storages || storages.includes('localstorage')) this.#items?.clear();
    await this.#askPage('Storage.clearDataForOrigin', {
      origin: origin ?? '*',
      storageTypes: storages?.map((name) => storeNames[name] ?? name).join(',') ?? 'all',
    });
  }

  flushStorageData(): void {
    this.#items?.save();
  }

  async fetch(input: string | Request, options?: RequestInit): Promise<Response> {
    const { fetchInSession } = await import('./net-fetch');
    return fetchInSession(this, input, options);
  }

  /** Last writes before the app ends. Without a pipe the cookies stay as they were seen last. */
  finish(pipe?: BlockingPipe): void {
    this.#items?.save();
    if (!this.#files || !this.#contextId) return;
    const params = { browserContextId: this.#contextId };
    const left = pipe?.ask<{ cookies: BrowserCookie[] }>('Storage.getCookies', params);
    if (left) this.cookies.save(left.cookies);
    else this.cookies.saveSeen();
  }

  #cookieJar(): CookieJar {
    // A browser that ended must not look like one whose cookies are gone.
    const engine = currentEngine() ?? this.#engine;
    return engine ? new BrowserJar(engine, this.browserContext(engine)) : this.#memory;
  }

  async #createContext(engine: Engine): Promise<string> {
    const { browserContextId } = await engine.browser.send<{ browserContextId: string }>(
      'Target.createBrowserContext',
    );
    this.#contextId = browserContextId;
    const context = Promise.resolve(browserContextId);
    const cookies = this.#files?.readCookies() ?? [];
    if (cookies.length > 0) await new BrowserJar(engine, context).put(cookies);
    await this.#items?.restore(engine, context);
    if (this.#files) setImmediate(() => this.cookies.watch());
    return browserContextId;
  }

  /** Only a page's channel reaches the stores of its session; without one we open one. */
  async #askPage(method: string, params?: object): Promise<void> {
    const engine = currentEngine();
    if (!engine) return;
    const [open] = this.#channels;
    if (open) {
      await open.send(method, params);
      return;
    }
    const { channel } = engine.openPage(this.browserContext(engine));
    post(channel, 'Runtime.runIfWaitingForDebugger');
    await channel.send(method, params);
    await channel.send('Page.close');
  }
}

export const allSessions = (): Session[] => [...sessions.values()];
