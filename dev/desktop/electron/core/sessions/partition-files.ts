import { mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

import type { BrowserCookie } from './cookie-format';

/** Local storage of one partition: an address's origin, then key and value. */
export type StoredItems = Record<string, Record<string, string>>;

/**
 * What a lasting partition keeps between runs. Chromium keeps only its own profile on disk, which
 * is the default session; further partitions live in contexts that end with it.
 */
export class PartitionFiles {
  readonly #folder: string;

  constructor(userData: string, partition: string) {
    this.#folder = join(userData, 'Partitions', encodeURIComponent(partition));
  }

  readCookies(): BrowserCookie[] {
    return this.#read<BrowserCookie[]>('cookies.json') ?? [];
  }

  /** Cookies of one run only are left out, as a browser does. */
  writeCookies(cookies: BrowserCookie[]): void {
    this.#write(
      'cookies.json',
      cookies.filter(({ expires }) => expires >= 0),
    );
  }

  readItems(): StoredItems {
    return this.#read<StoredItems>('local-storage.json') ?? {};
  }

  writeItems(items: StoredItems): void {
    this.#write('local-storage.json', items);
  }

  #read<Content>(name: string): Content | undefined {
    try {
      return JSON.parse(readFileSync(join(this.#folder, name), 'utf8')) as Content;
    } catch {
      // The first run has none, and a damaged one is like a browser's emptied store.
      return undefined;
    }
  }

  #write(name: string, content: unknown): void {
    mkdirSync(this.#folder, { recursive: true, mode: 0o700 });
    const file = join(this.#folder, name);
    writeFileSync(`${file}.new`, JSON.stringify(content), { mode: 0o600 });
    renameSync(`${file}.new`, file);
  }
}
