import { isLogged } from '@common/time-assistant/logged';
import { planMergeAroundLogged } from '@common/time-assistant/merge-plan';
import { activeMsIfGapped, formatTime, overlapMs } from '@common/time-assistant/recorded-time';
import type { SuggestedLog } from '@common/time-assistant/records/suggestions';
import type { WorkBlock } from '@common/time-assistant/records/work-blocks';

export interface MergePreview {
  /** By their start. */
  blocks: readonly WorkBlock[];
  startTime: number;
  endTime: number;
  activeMs: number | null;
  /** Some of the time is logged, and can't become part of one suggestion. */
  hasLoggedTime: boolean;
  /** What can be merged around it, as a sentence without its end; empty when there is nothing. */
  planText: string;
  hasSeveralProjects: boolean;
}

/** What comes of merging neighbouring blocks. */
export function previewMerge(
  chosen: readonly WorkBlock[],
  suggestions: readonly SuggestedLog[],
): MergePreview {
  const blocks = chosen.toSorted((one, other) => one.startTime - other.startTime);
  const span = { startTime: blocks[0]?.startTime ?? 0, endTime: blocks.at(-1)?.endTime ?? 0 };
  const ids = new Set(blocks.map(({ id }) => id));
  const touching = suggestions.filter(({ workBlockIds }) => workBlockIds.some((id) => ids.has(id)));
  const projects = new Set(
    touching.flatMap(({ projectId }) => (projectId ? [String(projectId)] : [])),
  );
  const hasLoggedTime = suggestions.some(
    (one) => isLogged(one) && (touching.includes(one) || overlapMs(one, span) > 0),
  );
  return {
    ...span,
    blocks,
    activeMs: activeMsIfGapped({
      duration: span.endTime - span.startTime,
      appBreakdown: blocks.flatMap(({ appBreakdown }) => appBreakdown),
    }),
    hasLoggedTime,
    planText: hasLoggedTime ? planText(blocks, planMergeAroundLogged({ blocks, suggestions })) : '',
    hasSeveralProjects: projects.size > 1,
  };
}

/** "09:00–09:40 and 10:10–11:00 are merged separately". */
function planText(blocks: readonly WorkBlock[], runs: readonly string[][]): string {
  const ranges = runs.map((run) => {
    const own = blocks.filter(({ id }) => run.includes(id));
    return `${formatTime(own[0]?.startTime)}–${formatTime(own.at(-1)?.endTime)}`;
  });
  const last = ranges.pop();
  if (!last) return '';
  return ranges.length
    ? `${ranges.join(', ')} and ${last} are merged separately`
    : `${last} is merged`;
}
