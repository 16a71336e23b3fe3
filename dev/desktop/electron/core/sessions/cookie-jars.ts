import { cookieKey } from './cookie-format';
import type { BrowserCookie } from './cookie-format';
import type { Engine } from '../engine';

/** Where a session's cookies live. */
export interface CookieJar {
  all(): Promise<BrowserCookie[]>;
  /** A cookie whose end lies in the past is removed. */
  put(cookies: BrowserCookie[]): Promise<void>;
}

export class MemoryJar implements CookieJar {
  readonly #cookies = new Map<string, BrowserCookie>();

  all(): Promise<BrowserCookie[]> {
    const now = Date.now() / 1000;
    const alive = [...this.#cookies.values()].filter(({ expires }) => expires < 0 || expires > now);
    return Promise.resolve(alive);
  }

  put(cookies: BrowserCookie[]): Promise<void> {
    for (const cookie of cookies) {
      const isOver = cookie.expires >= 0 && cookie.expires <= Date.now() / 1000;
      if (isOver) this.#cookies.delete(cookieKey(cookie));
      else this.#cookies.set(cookieKey(cookie), cookie);
    }
    return Promise.resolve();
  }
}

/** The browser's own cookies, which pages share. */
export class BrowserJar implements CookieJar {
  readonly #engine: Engine;
  readonly #context: Promise<string> | undefined;

  constructor(engine: Engine, context: Promise<string> | undefined) {
    this.#engine = engine;
    this.#context = context;
  }

  async all(): Promise<BrowserCookie[]> {
    const browserContextId = await this.#context;
    const { cookies } = await this.#engine.browser.send<{ cookies: BrowserCookie[] }>(
      'Storage.getCookies',
      { browserContextId },
    );
    return cookies;
  }

  async put(cookies: BrowserCookie[]): Promise<void> {
    const browserContextId = await this.#context;
    await this.#engine.browser.send('Storage.setCookies', {
      browserContextId,
      cookies: cookies.map(toCookieParameter),
    });
  }
}

/** A cookie for one host is set by address; naming a domain would give it to sub-domains, too. */
function toCookieParameter(cookie: BrowserCookie): object {
  const { name, value, domain, path, expires, httpOnly, secure, sameSite } = cookie;
  const place = domain.startsWith('.')
    ? { domain }
    : { url: `${secure ? 'https' : 'http'}://${domain}${path}` };
  return {
    ...place,
    name,
    value,
    path,
    httpOnly,
    secure,
    sameSite,
    ...(expires >= 0 && { expires }),
  };
}
