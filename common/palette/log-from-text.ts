import type { PaletteItem } from '../tabs/records';
import { findDurationInText } from '../time-logging/find-duration-in-text';
import { filterPaletteCommands } from './filter-commands';

export const PALETTE_LOG_FROM_TEXT_ID = 'quick-log-from-text';

const COMMAND = 'quick-log-time';
const MAX_LENGTH = 300;

/** The typed text as time to log; null when it names no duration or logging isn't on offer. */
function textToLog(items: readonly PaletteItem[], typed: string): string | null {
  const text = typed.trim();
  if (text.length > MAX_LENGTH || !findDurationInText(text)) return null;
  return items.some(({ command, disabled }) => command === COMMAND && !disabled) ? text : null;
}

/** The row that logs what was typed, unless a row that was found already says the same. */
export function paletteLogFromTextRow(
  items: readonly PaletteItem[],
  typed: string,
  ranked: readonly PaletteItem[] = filterPaletteCommands(items, typed),
): PaletteItem | null {
  const text = textToLog(items, typed);
  if (text === null) return null;
  const query = text.toLowerCase();
  if (ranked.some(({ label }) => label.toLowerCase().includes(query))) return null;
  return {
    id: PALETTE_LOG_FROM_TEXT_ID,
    command: COMMAND,
    label: `Log time: “${text}”`,
    group: 'Timer',
    icon: COMMAND,
    detail: 'Opens Quick log time, filled in',
    text,
  };
}

/** What the chosen row runs. The text comes back from the page, so it is looked at again. */
export function paletteLogFromTextToRun(
  items: readonly PaletteItem[],
  typed: unknown,
): { command: typeof COMMAND; text: string } | null {
  const text = typeof typed === 'string' ? textToLog(items, typed) : null;
  return text === null ? null : { command: COMMAND, text };
}
