import type { FileRecord, FileVersion } from '../world/records';
import type { World } from '../world/world';

/** A version's bytes from one position to another, the last one left out. */
export function contentOf(world: World, version: FileVersion, from: number, to: number): Buffer {
  const { content: name, size } = version;
  return name ? world.contents.read({ name, size }, from, to) : madeUpBytes(from, to);
}

/**
 * What large made-up files hold: a pattern that tells a test whether a resumed download fits
 * together.
 */
export function madeUpBytes(from: number, to: number): Buffer {
  const part = Buffer.alloc(to - from);
  for (let index = 0; index < part.length; index += 1) part[index] = (from + index) % 251;
  return part;
}

/** Changes with every version, so that a cut download never goes on in other bytes. */
export function validatorOf(file: FileRecord, version: FileVersion): string {
  return `"${file.id}-${version.number}-${version.size}"`;
}
