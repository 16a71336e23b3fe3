import type { ActivitySession, TimeRange } from '@common/time-assistant/records/activity';
import type { WorkBlock } from '@common/time-assistant/records/work-blocks';

import { DEFAULT_CONFIG, type Tuning } from '../tuning';
import { groupByContext } from './context-groups';
import { normalizeForceRanges } from './force-ranges';
import { mergeNeighbours, type MergeOptions } from './neighbours';
import { splitAtTimes } from './split-points';
import { atOnce, type Steps } from './steps';
import { absorbTinyBlocks } from './tiny-blocks';
import { splitCategoryTransition, splitDominantAppTransition } from './transitions';
import { buildBlock, type SessionRun } from './work-block';

export interface BlockOptions {
  /** Where time that was logged already ends. */
  logBoundaries?: readonly number[];
  /** Where the user cut the day. */
  manualBoundaries?: readonly number[];
  /** What the user joined into one block. */
  forceMergeRanges?: readonly TimeRange[];
  /** What was one block when its time was logged or set, and stays one; the others don't change. */
  settledSpans?: readonly TimeRange[];
}

export interface BuiltBlocks {
  workBlocks: WorkBlock[];
  /** The sessions that the blocks name: those of the day, cut where a block was cut inside one. */
  sessions: ActivitySession[];
}

/** Makes work blocks of a day's sessions: what a person would log as one time entry. */
export class WorkBlockBuilder {
  private readonly tuning: Tuning;

  constructor(tuning: Partial<Tuning> = {}) {
    this.tuning = { ...DEFAULT_CONFIG, ...tuning };
  }

  buildWorkBlocks(
    sessions: readonly ActivitySession[] | null | undefined,
    date: string,
    options: BlockOptions = {},
  ): WorkBlock[] {
    return atOnce(this.buildInSteps(sessions ?? [], date, options)).workBlocks;
  }

  *buildInSteps(
    sessions: readonly ActivitySession[],
    date: string,
    options: BlockOptions = {},
  ): Steps<BuiltBlocks> {
    const { logBoundaries = [], manualBoundaries = [], forceMergeRanges = [] } = options;
    const { workBlockMergeGapMs, microSwitchMergeThresholdMs, sameCategoryMergeGapMs } =
      this.tuning;
    const quickSwitchMs = 2 * microSwitchMergeThresholdMs;
    const built = new Map<SessionRun, WorkBlock>();
    const blockOf = (run: SessionRun): WorkBlock => {
      const block = built.get(run) ?? buildBlock(run, date, quickSwitchMs);
      built.set(run, block);
      return block;
    };
    const merging: MergeOptions = {
      manualBoundaries,
      forceRanges: normalizeForceRanges(forceMergeRanges),
      reachMs: sameCategoryMergeGapMs,
      blockOf,
    };

    const groups = groupByContext(sessions, { workBlockMergeGapMs, quickSwitchMs });
    yield;
    const ofOneKind = absorbTinyBlocks(groups).flatMap(splitCategoryTransition);
    yield;
    const joined = mergeNeighbours(ofOneKind, merging);
    yield;
    const ofOneApp = joined.flatMap(splitDominantAppTransition);
    const cuts = [...logBoundaries, ...manualBoundaries].sort((one, other) => one - other);
    const cut = splitAtTimes(ofOneApp, cuts);
    yield;
    const whole = normalizeForceRanges([...forceMergeRanges, ...(options.settledSpans ?? [])]).map(
      (range) => ({ ...range, isExact: cuts.includes(range.startTime) }),
    );
    const runs = mergeNeighbours(cut, { ...merging, forceRanges: whole });
    yield;
    return { workBlocks: runs.map(blockOf), sessions: runs.flat() };
  }
}
