import type { DocumentEditorEntry } from '@common/document-editor/records';
import { ifMissing } from '@main/shared/files/missing-files';
import { createHash } from 'node:crypto';
import { statSync } from 'node:fs';
import { open, stat } from 'node:fs/promises';

import { signatureOf } from '../files/file-signature';

const PIECE_BYTES = 524_288;

/** Equal for equal bytes. One piece of memory serves the whole file. */
export async function digestOf(path: string): Promise<string> {
  const hash = createHash('sha256');
  const piece = Buffer.allocUnsafe(PIECE_BYTES);
  const file = await open(path);
  try {
    for (;;) {
      const { bytesRead } = await file.read(piece, 0, PIECE_BYTES);
      if (bytesRead === 0) return hash.digest('hex');
      hash.update(piece.subarray(0, bytesRead));
    }
  } finally {
    await file.close();
  }
}

export interface Look {
  path: string;
  signature: string;
  hash: string;
}

/** Null when there is no file. The signature is older than the bytes: a save meanwhile shows. */
export async function lookAt(path: string): Promise<Look | null> {
  const status = await ifMissing(stat(path), null);
  if (!status) return null;
  const hash = await ifMissing(digestOf(path), null);
  return hash === null ? null : { path, signature: signatureOf(status), hash };
}

/**
 * Whether the file is still as it was seen, or still missing. Blocking, so that the caller can act on
 * the answer before anything else runs.
 */
export function isStill(path: string, seen: Look | null): boolean {
  const status = statSync(path, { throwIfNoEntry: false });
  return seen ? status !== undefined && signatureOf(status) === seen.signature : !status;
}

/**
 * Whether the version that the entry is based on has these bytes. Not while an upload may have put
 * others after them.
 */
export const isOnService = (
  { baseHash, pendingUpload }: DocumentEditorEntry,
  hash: string,
): boolean => hash === baseHash && !pendingUpload;

/** Two names may lead to one file: on Windows and macOS the case of letters makes no other. */
export async function isSameFile(one: string, other: string): Promise<boolean> {
  const [first, second] = await Promise.all(
    [one, other].map((path) => ifMissing(stat(path, { bigint: true }), null)),
  );
  return Boolean(first && second && first.ino === second.ino && first.dev === second.dev);
}
