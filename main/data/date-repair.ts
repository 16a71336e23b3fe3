import { Collection } from './collection';
import type { DayStamps } from './day-stamps';
import type { DocumentDatabase } from './documents/document-database';
import type { Suggestions } from './time-assistant/suggestions';

interface RepairMark {
  key: string;
  done: boolean;
  fixedAt: number;
  fixedCount: number;
}

const KEY = 'suggestedLogStateDateRepair:v1';

/**
 * Older versions stored some suggestion states under another day than that of their time. Answers how
 * many it has mended.
 */
export async function repairSuggestionDates(
  database: DocumentDatabase,
  suggestions: Suggestions,
  stamps: DayStamps,
): Promise<number> {
  const marks = new Collection<RepairMark>(database, 'meta');
  if ((await marks.findFirst({ key: KEY }))?.done) return 0;
  const fixedCount = await suggestions.repairDays();
  await marks.upsert({ key: KEY }, { done: true, fixedAt: Date.now(), fixedCount });
  if (fixedCount > 0) stamps.noteChangeOfAllDays();
  return fixedCount;
}
