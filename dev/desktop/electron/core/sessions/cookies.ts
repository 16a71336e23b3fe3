import { EventEmitter } from 'node:events';
import {
  cookieKey,
  isSentTo,
  matchesCookieFilter,
  readSetCookie,
  toBrowserCookie,
  toElectronCookie,
} from './cookie-format';
import type { BrowserCookie } from './cookie-format';
import type { CookieJar } from './cookie-jars';

/** The browser doesn't tell when a script sets a cookie, so we look now and then. */
const LOOK_EVERY = 500;

/** Changes reach the disk late, as a browser writes them: a crash loses the last ones. */
const SAVE_AFTER_MS = 30_000;
const SAVE_AFTER_CHANGES = 512;

/** A session's cookies, as Electron's `Cookies`. */
export class Cookies extends EventEmitter {
  readonly #jar: () => CookieJar;
  readonly #save: ((cookies: BrowserCookie[]) => void) | undefined;
  #known: Map<string, BrowserCookie> | undefined;
  #looking: Promise<void> = Promise.resolve();
  #timer: NodeJS.Timeout | undefined;
  #saveTimer: NodeJS.Timeout | undefined;
  #unsavedChanges = 0;

  constructor(jar: () => CookieJar, save?: (cookies: BrowserCookie[]) => void) {
    super();
    this.#jar = jar;
    this.#save = save;
    this.on('newListener', (event) => {
      if (event === 'changed') this.watch();
    });
  }

  async get(filter: Electron.CookiesGetFilter): Promise<Electron.Cookie[]> {
    const cookies = await this.#jar().all();
    return cookies.filter((cookie) => matchesCookieFilter(cookie, filter)).map(toElectronCookie);
  }

  async set(details: Electron.CookiesSetDetails): Promise<void> {
    const cookie = toBrowserCookie(details);
    try {
      await this.#put([cookie]);
    } catch (error) {
      if (!String(error).includes('Invalid cookie fields')) throw error;
      throw new Error('Failed to set cookie with various errors', { cause: error });
    }
  }

  async remove(url: string, name: string): Promise<void> {
    const address = new URL(url);
    const cookies = await this.#jar().all();
    const found = cookies.filter((cookie) => cookie.name === name && isSentTo(cookie, address));
    await this.#put(found.map((cookie) => ({ ...cookie, expires: 1 })));
  }

  async flushStore(): Promise<void> {
    await this.look();
    this.saveSeen();
  }

  saveSeen(): void {
    if (this.#known) this.save([...this.#known.values()]);
  }

  /** Writes what it is given, where the session lasts. */
  save(cookies: BrowserCookie[]): void {
    clearTimeout(this.#saveTimer);
    this.#saveTimer = undefined;
    this.#unsavedChanges = 0;
    this.#save?.(cookies);
  }

  /** The value of a request's `Cookie` header. */
  async headerFor(address: URL): Promise<string> {
    const cookies = (await this.#jar().all()).filter((cookie) => isSentTo(cookie, address));
    cookies.sort((one, other) => other.path.length - one.path.length);
    return cookies.map(({ name, value }) => `${name}=${value}`).join('; ');
  }

  async takeFrom(headers: string[], sender: URL): Promise<void> {
    const cookies = headers.flatMap((header) => readSetCookie(header, sender) ?? []);
    if (cookies.length > 0) await this.#put(cookies);
  }

  async removeAll(): Promise<void> {
    const cookies = await this.#jar().all();
    await this.#put(cookies.map((cookie) => ({ ...cookie, expires: 1 })));
  }

  /** Begins to tell changes, and to save them where the session lasts. */
  watch(): void {
    if (this.#timer) return;
    this.#timer = setInterval(() => void this.look(), LOOK_EVERY).unref();
    void this.look();
  }

  /** Compares the cookies with those last seen. Looks follow each other, so no change tells twice. */
  look(): Promise<void> {
    this.#looking = this.#looking.then(() => this.#compare()).catch(() => undefined);
    return this.#looking;
  }

  async #put(cookies: BrowserCookie[]): Promise<void> {
    // What is known first makes the change visible.
    if (this.#timer) await this.look();
    await this.#jar().put(cookies);
    if (this.#timer) await this.look();
  }

  async #compare(): Promise<void> {
    const cookies = await this.#jar().all();
    const after = new Map(cookies.map((cookie) => [cookieKey(cookie), cookie]));
    // The first look only learns what is there.
    const before = this.#known ?? after;
    this.#known = after;
    const tell = (cookie: BrowserCookie, cause: string, removed: boolean): void => {
      this.#unsavedChanges += 1;
      this.emit('changed', {}, toElectronCookie(cookie), cause, removed);
    };
    for (const [key, cookie] of before) {
      if (!after.has(key)) tell(cookie, 'explicit', true);
    }
    for (const [key, cookie] of after) {
      const earlier = before.get(key);
      if (earlier && isSame(earlier, cookie)) continue;
      if (earlier) tell(earlier, 'overwrite', true);
      tell(cookie, 'inserted', false);
    }
    if (this.#unsavedChanges >= SAVE_AFTER_CHANGES) this.save(cookies);
    else if (this.#unsavedChanges > 0)
      this.#saveTimer ??= setTimeout(() => void this.flushStore(), SAVE_AFTER_MS).unref();
  }
}

const isSame = (one: BrowserCookie, other: BrowserCookie): boolean =>
  one.value === other.value && one.expires === other.expires && one.secure === other.secure;
