import { readFile, stat } from 'node:fs/promises';
import type { Registration } from './registered-files';

/** The bytes as they were registered; a file that has changed since is not what the person chose. */
export async function readContent({
  content,
  size,
}: Registration): Promise<Buffer | 'changed' | 'unreadable'> {
  if (content.kind === 'bytes') return content.bytes;
  try {
    const found = await stat(content.path);
    const isSame = found.isFile() && found.size === size && found.mtimeMs === content.modifiedMs;
    if (!isSame) return 'changed';
    const bytes = await readFile(content.path);
    return bytes.length === size ? bytes : 'changed';
  } catch {
    return 'unreadable';
  }
}
