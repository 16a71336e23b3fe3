import { readFile } from 'node:fs/promises';

import { DocumentSet } from './document-set';
import { readLine } from './line-format';

const LINE_FEED = 10;
const DELETION = '"$$deleted":true';

/**
 * The documents of a few types, found in a database file without reading the others: in a file of
 * many years that takes a tenth of the time. Null when the file can't be read this way.
 */
export async function readFirstLook(
  path: string,
  types: readonly string[],
): Promise<DocumentSet | null> {
  try {
    const content = await readFile(path);
    const marks = [...types.map((type) => `"type":${JSON.stringify(type)}`), DELETION];
    const places = marks.flatMap((mark) => placesOf(mark, content)).sort((a, b) => a - b);
    const found = new DocumentSet([]);
    let end = -1;
    for (const place of places) {
      // A line can hold several marks.
      if (place < end) continue;
      const start = content.lastIndexOf(LINE_FEED, place) + 1;
      end = content.indexOf(LINE_FEED, place);
      if (end < 0) end = content.length;
      const line = readLine(content.toString('utf8', start, end));
      if (line?.kind === 'deletion') found.delete(line.id);
      else if (line?.kind === 'document') found.put(line.document);
    }
    return found;
  } catch {
    return null;
  }
}

function placesOf(mark: string, content: Buffer): number[] {
  const places: number[] = [];
  for (let place = content.indexOf(mark); place >= 0; place = content.indexOf(mark, place + 1)) {
    places.push(place);
  }
  return places;
}
