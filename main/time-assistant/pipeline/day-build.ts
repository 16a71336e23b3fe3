import { setImmediate as otherWork } from 'node:timers/promises';

import type { DayTimeline, RawEvent } from '@common/time-assistant/records';
import type { StoredRawEvent } from '@main/data/raw-events/raw-event';

import { SessionEngine } from '../engine/session-engine';
import { WorkBlockBuilder, type BuiltBlocks } from '../engine/work-block-builder';
import type { Tuning } from '../tuning';
import { findGaps, summariseApps, totalDuration } from './day-summary';
import { edgesOfLogged, edgesOfRivals, surfacedOrphans } from './lost-decisions';
import type { AccountId, PipelineData } from './pipeline-data';
import { layStates, manualSuggestions, type LaidStates } from './stored-states';
import { generateSuggestions } from './suggestion-generator';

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
    const { data } = this;
    const events = await data.getRawEvents({ date }, options);
    const states = await data.getSuggestedLogs({ date, accountUuid });
    const manualBoundaries = await data.getManualBlockBoundaries(date, accountUuid);
    const forceMergeRanges = await data.getManualBlockMerges(date, accountUuid);

    // A busy day takes long enough to be felt in every window, so others get their turn in between.
    const recorded = this.sessionEngine.buildSessions(events.flatMap(complete), date);
    await otherWork();
    const loggedEdges = edgesOfLogged(states);
    const build = async (rivalEdges: readonly number[]): Promise<BuiltBlocks & LaidStates> => {
      const built = this.blockBuilder.buildWithSessions(recorded, date, {
        logBoundaries: loggedEdges,
        manualBoundaries: [...manualBoundaries, ...loggedEdges, ...rivalEdges],
        forceMergeRanges,
      });
      await otherWork();
      const fresh = generateSuggestions(built.workBlocks, built.sessions);
      return { ...built, ...layStates(fresh, states) };
    };
    let built = await build([]);
    const rivalEdges = edgesOfRivals(built);
    if (rivalEdges.length > 0) built = await build(rivalEdges);
    const { sessions, workBlocks, suggestions } = built;

    return {
      date,
      accountUuid,
      sessions,
      workBlocks,
      suggestedLogs: [
        ...suggestions,
        ...manualSuggestions(states, date),
        ...(suggestions.length > 0 ? surfacedOrphans(built, date) : []),
      ].sort((one, other) => one.startTime - other.startTime),
      appSummary: summariseApps(recorded),
      totalTrackedMs: totalDuration(recorded),
      totalWorkBlockMs: totalDuration(workBlocks),
      gaps: findGaps(recorded),
    };
  }
}

/** Events of damaged files may lack anything, and the oldest have no id but the store's. */
function complete(event: StoredRawEvent): RawEvent[] {
  if (!Number.isFinite(event.ts) || !event.eventType) return [];
  // The engine gets by without the others.
  const known = event as StoredRawEvent & RawEvent;
  return [event.id ? known : { ...known, id: event._id }];
}
