import { setImmediate as otherWork } from 'node:timers/promises';

import type { BackupPayload } from './payload';

const DOCUMENTS_AT_ONCE = 500;

/**
 * The payload as JSON, in pieces that follow each other. Months of recorded activity written in one
 * go would hold up every window, so other work runs in between.
 */
export async function payloadText(
  { documents, ...others }: BackupPayload,
  { space = 0, depth = 0 }: { space?: number; depth?: number } = {},
): Promise<string[]> {
  const lineAt = (level: number): string => (space ? `\n${' '.repeat(space * level)}` : '');
  const textOf = (value: unknown, level: number): string =>
    JSON.stringify(value, null, space).replaceAll('\n', lineAt(level));

  const colon = space ? ': ' : ':';
  const pieces = ['{', lineAt(depth + 1), `"documents"${colon}[`];
  for (let start = 0; start < documents.length; start += DOCUMENTS_AT_ONCE) {
    const some = documents.slice(start, start + DOCUMENTS_AT_ONCE);
    const texts = some.map((document) => lineAt(depth + 2) + textOf(document, depth + 2));
    pieces.push(start ? ',' : '', texts.join(','));
    await otherWork();
  }
  pieces.push(lineAt(depth + 1), ']');
  for (const [name, value] of Object.entries(others)) {
    pieces.push(',', lineAt(depth + 1), `"${name}"${colon}`, textOf(value, depth + 1));
  }
  return [...pieces, lineAt(depth), '}'];
}
