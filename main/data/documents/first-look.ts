import type { DocumentFile } from './document-file';
import { DocumentSet } from './document-set';
import { readLine } from './line-format';

const LINE_FEED = 10;
const DELETION = '"$$deleted":true';

/**
 * The documents of a few types, found in a database file without reading the others: in a file of
 * many years that takes a tenth of the time. Null when the file can't be read this way.
 */
export async function readFirstLook(
  file: DocumentFile,
  types: readonly string[],
): Promise<DocumentSet | null> {
  const marks = [...types.map((type) => `"type":${JSON.stringify(type)}`), DELETION];
  const found = new DocumentSet([]);
  try {
    for await (const piece of file.pieces()) {
      for (const text of linesWith(marks, piece)) {
        const line = readLine(text);
        if (line?.kind === 'deletion') found.delete(line.id);
        else if (line?.kind === 'document') found.put(line.document);
      }
    }
    return found;
  } catch {
    return null;
  }
}

function* linesWith(marks: readonly string[], piece: Buffer): Iterable<string> {
  const places = marks.flatMap((mark) => placesOf(mark, piece)).sort((a, b) => a - b);
  let end = -1;
  for (const place of places) {
    // A line can hold several marks.
    if (place < end) continue;
    const start = piece.lastIndexOf(LINE_FEED, place) + 1;
    end = piece.indexOf(LINE_FEED, place);
    if (end < 0) end = piece.length;
    yield piece.toString('utf8', start, end);
  }
}

function placesOf(mark: string, piece: Buffer): number[] {
  const places: number[] = [];
  for (let place = piece.indexOf(mark); place >= 0; place = piece.indexOf(mark, place + 1)) {
    places.push(place);
  }
  return places;
}
