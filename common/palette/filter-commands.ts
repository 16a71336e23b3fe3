import type { PaletteItem } from '../tabs/records';
import { foldText } from '../values/fold-text';
import { fuzzyScore } from './fuzzy-score';

/** The items that answer what was typed, the best first. */
export function filterPaletteCommands(items: readonly PaletteItem[], typed: string): PaletteItem[] {
  const query = foldText(typed.trim());
  if (!query) return [...items];
  return items
    .map((item) => ({ item, score: scoreOf(item, query) }))
    .filter(({ score }) => score >= 0)
    .sort((a, b) => b.score - a.score)
    .map(({ item }) => item);
}

function scoreOf(item: PaletteItem, query: string): number {
  const label = fuzzyScore(query, item.label);
  const score = label >= 0 ? label + 500 : fieldScore(item, query) / 2;
  if (score < 0) return -1;
  return item.disabled ? score : score + 50;
}

/** What isn't the label has to contain the query: letters scattered over it mean nothing. */
function fieldScore({ detail, group, keywords }: PaletteItem, query: string): number {
  let best = -1;
  for (const field of [detail, group, keywords]) {
    if (field && foldText(field).includes(query)) best = Math.max(best, fuzzyScore(query, field));
  }
  return best;
}
