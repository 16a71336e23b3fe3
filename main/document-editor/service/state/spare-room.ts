import { open, rename, rm, stat, writeFile } from 'node:fs/promises';

const LEAST_BYTES = 65_536;

/**
 * Room on the disk that is kept for a small file, which matters most when nothing else finds any. A
 * text that takes its place needs no more.
 */
export class SpareRoom {
  private readonly spare: string;

  constructor(private readonly path: string) {
    this.spare = `${path}.spare`;
  }

  /** Sees to it that there is enough for a text that grows. */
  async keep(textBytes: number): Promise<void> {
    const wanted = Math.max(LEAST_BYTES, textBytes * 2);
    const size = await stat(this.spare).then(
      (found) => found.size,
      () => 0,
    );
    if (size >= wanted) return;
    await writeFile(this.spare, ' '.repeat(wanted), { mode: 0o600 }).catch(() =>
      rm(this.spare, { force: true }),
    );
  }

  /** Puts the text in the file's place, whole or not at all. Answers whether there was room for it. */
  async use(text: string): Promise<boolean> {
    const bytes = Buffer.from(text);
    const file = await open(this.spare, 'r+').catch(() => null);
    if (!file) return false;
    try {
      if ((await file.stat()).size < bytes.length) return false;
      await file.write(bytes, 0, bytes.length, 0);
      await file.truncate(bytes.length);
      await file.sync();
    } finally {
      await file.close();
    }
    await rename(this.spare, this.path);
    return true;
  }
}
