import { isLogged } from './logged';
import { overlapMs } from './recorded-time';
import type { TimeRange } from './records/activity';
import type { SuggestedLog } from './records/suggestions';
import type { WorkBlock } from './records/work-blocks';

interface MergePlanParts {
  blocks: readonly Pick<WorkBlock, 'id' | 'startTime' | 'endTime'>[];
  /** Suggestions, or what is stored of them. */
  suggestions: readonly Partial<SuggestedLog>[];
}

/** The runs of blocks, as ids, that can become one each without touching logged time. */
export function planMergeAroundLogged({ blocks, suggestions }: MergePlanParts): string[][] {
  const logged = suggestions.filter(isLogged);
  // What is stored of a part names the block that was split, which may have lost it since.
  const whole = logged.filter(({ manualSuggestion }) => !manualSuggestion);
  const loggedBlocks = new Set(whole.flatMap(({ workBlockIds }) => workBlockIds ?? []));
  const loggedSpans = logged.filter(hasSpan);
  const meetsLogged = (span: TimeRange): boolean =>
    loggedSpans.some((loggedSpan) => overlapMs(span, loggedSpan) > 0);

  const runs: string[][] = [[]];
  let previousEnd = Infinity;
  for (const block of blocks.toSorted((one, other) => one.startTime - other.startTime)) {
    const silence = { startTime: previousEnd, endTime: block.startTime };
    const isLoggedBlock = loggedBlocks.has(block.id) || meetsLogged(block);
    if (isLoggedBlock || meetsLogged(silence)) runs.push([]);
    if (!isLoggedBlock) runs.at(-1)?.push(block.id);
    previousEnd = block.endTime;
  }
  return runs.filter((run) => run.length >= 2);
}

const hasSpan = (
  suggestion: Partial<SuggestedLog>,
): suggestion is Partial<SuggestedLog> & TimeRange =>
  Number.isFinite(suggestion.startTime) && Number.isFinite(suggestion.endTime);
