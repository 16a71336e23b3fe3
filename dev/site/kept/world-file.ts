import { existsSync, readFileSync } from 'node:fs';
import { rename, writeFile } from 'node:fs/promises';
import type { World } from '../world/world';
import { takeUpWorld, worldText } from './world-text';

/** Long enough for the changes of one click, short enough to lose nothing that people remember. */
const PAUSE_MS = 250;

/** Keeps a world between runs of the site. */
export class WorldFile {
  private written = '';
  private pause: NodeJS.Timeout | undefined;
  private saving = Promise.resolve();

  constructor(
    private readonly world: World,
    private readonly file: string,
  ) {}

  /** Goes on where the last run ended; without one the world stays as it is. */
  load(): void {
    if (!existsSync(this.file)) return;
    // A reset needs the files of the first day again.
    const firstDay = worldText(this.world);
    takeUpWorld(this.world, readFileSync(this.file, 'utf8'));
    const today = worldText(this.world);
    this.world.contents.keepOnly((name) => today.includes(name) || firstDay.includes(name));
  }

  /** Something may have changed: it is written down soon, with what else changes until then. */
  saveSoon(): void {
    this.pause ??= setTimeout(() => {
      void this.save().catch((error: unknown) => console.error('The site was not saved:', error));
    }, PAUSE_MS);
  }

  save(): Promise<void> {
    clearTimeout(this.pause);
    this.pause = undefined;
    this.saving = this.saving.catch(() => undefined).then(() => this.write());
    return this.saving;
  }

  /** A run that is killed while it writes leaves the file as it was. */
  private async write(): Promise<void> {
    const text = worldText(this.world);
    if (text === this.written) return;
    const draft = `${this.file}.new`;
    await writeFile(draft, text, { mode: 0o600 });
    await rename(draft, this.file);
    this.written = text;
  }
}
