import { formatDurationMs } from '@common/time/minutes-text';
import type { GuessSources } from '@common/time-assistant/records/guesses';

/** A window that time was spent in. */
export type ActivityWindow = Partial<GuessSources['items'][number]>;

/** What prompts may hold of a block's windows. */
const MOST_CHARACTERS = 1500;
const LONGEST_LINE = 300;

/** A text for a line of a prompt. */
export const oneLine = (text: string | null | undefined, longest?: number): string =>
  (text ?? '').replace(/\s+/g, ' ').trim().slice(0, longest);

/** A block's windows as prompts list them, the longest first: "45m · Easel · Checkout flow". */
export function blockTitleLines(
  windows: readonly ActivityWindow[],
  mostCharacters = MOST_CHARACTERS,
): string[] {
  const lines: string[] = [];
  let length = 0;
  const longestFirst = [...windows].sort((one, other) => (other.ms ?? 0) - (one.ms ?? 0));
  for (const { appName, windowTitle, urlBucket, ms } of longestFirst) {
    const title = oneLine(windowTitle) || oneLine(urlBucket);
    if (!title) continue;
    const time = formatDurationMs(ms || 1);
    const line = oneLine(`${time} · ${oneLine(appName) || 'App'} · ${title}`, LONGEST_LINE);
    length += line.length + 1;
    if (length > mostCharacters) break;
    lines.push(line);
  }
  return lines;
}
