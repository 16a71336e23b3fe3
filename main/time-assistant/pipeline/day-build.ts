import { setImmediate as otherWork } from 'node:timers/promises';

import type { ActivitySession, TimeRange } from '@common/time-assistant/records/activity';
import type { DayTimeline } from '@common/time-assistant/records/day';
import type { SuggestedLogState } from '@common/time-assistant/records/edits';
import type { SuggestedLog } from '@common/time-assistant/records/suggestions';
import type { WorkBlock } from '@common/time-assistant/records/work-blocks';

import { SessionEngine } from '../engine/session-engine';
import { withPauses } from '../engine/steps';
import { WorkBlockBuilder, type BuiltBlocks } from '../engine/work-block-builder';
import type { Tuning } from '../tuning';
import { findGaps, summariseApps, totalDuration } from './day-summary';
import { mostOverlapping } from './days';
import { inOrder } from './event-order';
import { furtherHold, settledSpans, surfacedOrphans, type Hold } from './lost-decisions';
import type { AccountId, PipelineData } from './pipeline-data';
import { layStates, manualSuggestions, type LaidStates } from './stored-states';
import { generateSuggestions } from './suggestion-generator';

/** To hold one decision can bend another. */
const MOST_ROUNDS = 3;

/** What the person decided about a day. */
interface Decisions {
  states: readonly SuggestedLogState[];
  boundaries: readonly number[];
  mergeRanges: readonly TimeRange[];
}

/** Makes a day's timeline of what was recorded and what the person decided since. */
export class DayBuilder {
  private readonly sessionEngine: SessionEngine;
  private readonly blockBuilder: WorkBlockBuilder;

  constructor(
    private readonly data: PipelineData,
    tuning: Partial<Tuning>,
  ) {
    this.sessionEngine = new SessionEngine(tuning);
    this.blockBuilder = new WorkBlockBuilder(tuning);
  }

  /** `transient` doesn't keep the day's events in memory. */
  async build(
    date: string,
    accountUuid: AccountId,
    options: { transient?: boolean } = {},
  ): Promise<DayTimeline> {
    const recorded = await this.readSessions(date, options);
    const decisions: Decisions = {
      states: await this.data.getSuggestedLogs({ date, accountUuid }),
      boundaries: await this.data.getManualBlockBoundaries(date, accountUuid),
      mergeRanges: await this.data.getManualBlockMerges(date, accountUuid),
    };

    let held: Hold = { edges: [], spans: [] };
    let arranged = await this.arrange(date, recorded, decisions, held);
    for (let round = 0; round < MOST_ROUNDS; round += 1) {
      const { edges, spans } = furtherHold(arranged, held);
      if (edges.length === 0 && spans.length === 0) break;
      held = { edges: [...held.edges, ...edges], spans: [...held.spans, ...spans] };
      arranged = await this.arrange(date, recorded, decisions, held);
    }

    const { sessions, workBlocks, suggestions } = arranged;
    return {
      date,
      accountUuid,
      sessions,
      workBlocks,
      suggestedLogs: [
        ...suggestions,
        ...manualSuggestions(decisions.states, date).map((part) => inBlock(part, workBlocks)),
        ...(suggestions.length > 0 ? surfacedOrphans(arranged, date) : []),
      ].sort((one, other) => one.startTime - other.startTime),
      appSummary: summariseApps(recorded),
      totalTrackedMs: totalDuration(recorded),
      totalWorkBlockMs: totalDuration(workBlocks),
      gaps: findGaps(recorded),
    };
  }

  /** A busy day has thousands of events: they are let go of before the long work begins. */
  private async readSessions(
    date: string,
    options: { transient?: boolean },
  ): Promise<ActivitySession[]> {
    const events = await this.data.getRawEvents({ date }, options);
    await otherWork();
    const ordered = inOrder(events);
    await otherWork();
    return withPauses(this.sessionEngine.buildInSteps(ordered, date));
  }

  private async arrange(
    date: string,
    recorded: readonly ActivitySession[],
    { states, mergeRanges, ...decisions }: Decisions,
    held: Hold,
  ): Promise<BuiltBlocks & LaidStates> {
    const boundaries = [...decisions.boundaries, ...held.edges];
    const settled = [...settledSpans(states), ...held.spans];
    const settledEdges = settled.flatMap(({ startTime, endTime }) => [startTime, endTime]);
    // What was joined can begin inside a session, where the block before it was cut then.
    const joinedStarts = mergeRanges.map(({ startTime }) => startTime);
    const steps = this.blockBuilder.buildInSteps(recorded, date, {
      logBoundaries: [...settledEdges, ...joinedStarts],
      manualBoundaries: [...boundaries, ...settledEdges],
      forceMergeRanges: mergeRanges,
      settledSpans: settled,
    });
    await otherWork();
    const built = await withPauses(steps);
    await otherWork();
    const fresh = generateSuggestions(built.workBlocks, built.sessions, boundaries);
    return { ...built, ...layStates(fresh, states) };
  }
}

/** The block that a part was split from has another id since, or has lost the part. */
function inBlock(part: SuggestedLog, workBlocks: readonly WorkBlock[]): SuggestedLog {
  const block = mostOverlapping(workBlocks, part);
  return { ...part, workBlockIds: block ? [block.id] : [] };
}
