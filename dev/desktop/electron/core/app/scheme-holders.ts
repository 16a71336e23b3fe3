import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import path from 'node:path';

/** As Linux names apps. */
const OWN_FILE = 'this-app.desktop';
const OTHER_FILE = 'another-app.desktop';

type Holder = 'ours' | 'another';

/**
 * Who opens the links of which scheme. On Linux programs outside the app ask and tell that too, so
 * it stands in a folder there, a file a scheme.
 */
export class SchemeHolders {
  readonly #held = new Map<string, Holder>();
  #folder: string | undefined;

  shareThrough(folder: string): void {
    mkdirSync(folder, { recursive: true });
    this.#folder = folder;
  }

  get(scheme: string): Holder | undefined {
    if (!this.#folder) return this.#held.get(scheme);
    const file = path.join(this.#folder, scheme);
    if (!existsSync(file)) return undefined;
    return readFileSync(file, 'utf8').trim() === OTHER_FILE ? 'another' : 'ours';
  }

  set(scheme: string, holder: Holder): void {
    this.#held.set(scheme, holder);
    if (!this.#folder) return;
    const desktopFile = holder === 'ours' ? OWN_FILE : OTHER_FILE;
    writeFileSync(path.join(this.#folder, scheme), `${desktopFile}\n`);
  }

  delete(scheme: string): void {
    this.#held.delete(scheme);
    if (this.#folder) rmSync(path.join(this.#folder, scheme), { force: true });
  }

  get ours(): string[] {
    const schemes = this.#folder ? readdirSync(this.#folder) : [...this.#held.keys()];
    return schemes.filter((scheme) => this.get(scheme) === 'ours');
  }
}
