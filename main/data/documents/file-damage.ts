import { createHash, type Hash } from 'node:crypto';

/** Lines of a file that can't be read. */
export interface Damage {
  lines: number;
  /** Of their texts: the same for the same damage. */
  digest: string;
}

/** Gathers the lines that a load could not read. */
export class FileDamage {
  /** Those that speak for another kind of file. */
  unreadable = 0;
  private lines = 0;
  private hash: Hash | null = null;
  /** Zeros in the last line are what a power cut left of a change that was just being written. */
  private zeros: { text: string; line: number } | null = null;

  constructor(private readonly countsZeros = false) {}

  note(text: string, line: number): void {
    this.takeZeros();
    const hasZeros = wasNeverWritten(text);
    if (this.countsZeros || !hasZeros) this.unreadable += 1;
    if (hasZeros) this.zeros = { text, line };
    else this.take(text);
  }

  /** What was lost of a file with this many lines; null when nothing was. */
  in(lines: number): Damage | null {
    if (this.zeros && this.zeros.line < lines) this.takeZeros();
    return this.hash && { lines: this.lines, digest: this.hash.digest('hex').slice(0, 16) };
  }

  private takeZeros(): void {
    if (this.zeros) this.take(this.zeros.text);
    this.zeros = null;
  }

  private take(text: string): void {
    this.lines += 1;
    this.hash ??= createHash('sha256');
    this.hash.update(`${text}\n`);
  }
}

/** After a power cut a file can hold zeros in the place of what had not reached the disk. */
function wasNeverWritten(text: string): boolean {
  return text.includes('\0');
}
