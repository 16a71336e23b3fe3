import { createHash, randomUUID } from 'node:crypto';
import {
  closeSync,
  createWriteStream,
  existsSync,
  mkdirSync,
  openSync,
  readdirSync,
  readSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';
import { Transform, type Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';

/** Network pieces are small: gathered, they cost far fewer writes. */
const WRITE_BYTES = 4 * 1024 ** 2;

/** Bytes that the site keeps, by a name that only they have. */
export interface Content {
  name: string;
  size: number;
}

/**
 * The bytes of files and pictures, each a file of its own, so that their size costs no memory.
 * Nothing changes once it is there: whoever holds a name finds the same bytes.
 */
export class Contents {
  constructor(private readonly folder: string) {
    mkdirSync(folder, { recursive: true });
  }

  add(bytes: Buffer): Content {
    const name = createHash('sha256').update(bytes).digest('hex');
    if (!existsSync(this.fileOf(name))) {
      const draft = this.fileOf(`${randomUUID()}.part`);
      writeFileSync(draft, bytes);
      renameSync(draft, this.fileOf(name));
    }
    return { name, size: bytes.length };
  }

  /** Takes bytes over while they arrive. A stream that breaks off leaves nothing behind. */
  async receive(bytes: Readable): Promise<Content> {
    const digest = createHash('sha256');
    let size = 0;
    const counted = new Transform({
      transform(chunk: Buffer, _encoding, done) {
        digest.update(chunk);
        size += chunk.length;
        done(null, chunk);
      },
    });
    const draft = this.fileOf(`${randomUUID()}.part`);
    try {
      await pipeline(bytes, counted, createWriteStream(draft, { highWaterMark: WRITE_BYTES }));
    } catch (error) {
      rmSync(draft, { force: true });
      throw error;
    }
    const name = digest.digest('hex');
    renameSync(draft, this.fileOf(name));
    return { name, size };
  }

  /** From one position to another, the last one left out. */
  read({ name, size }: Content, from = 0, to = size): Buffer {
    const bytes = Buffer.alloc(Math.max(0, Math.min(to, size) - from));
    const file = openSync(this.fileOf(name), 'r');
    try {
      readSync(file, bytes, 0, bytes.length, from);
    } finally {
      closeSync(file);
    }
    return bytes;
  }

  /** Removes what nobody names any more. */
  keepOnly(isNamed: (name: string) => boolean): void {
    for (const name of readdirSync(this.folder)) if (!isNamed(name)) rmSync(this.fileOf(name));
  }

  private fileOf(name: string): string {
    return join(this.folder, name);
  }
}
