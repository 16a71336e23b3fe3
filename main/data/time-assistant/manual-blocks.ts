import type { TimeRange } from '@common/time-assistant/records/activity';
import type { ManualMergeRange } from '@common/time-assistant/records/edits';
import { isRecord } from '@common/values/is-record';

import type { DayStamps } from '../day-stamps';
import type { DocumentDatabase } from '../documents/document-database';
import { DailyList } from './daily-list';
import { withRange, withSpanReplaced } from './merge-ranges';

const isMergeRange = (value: unknown): value is ManualMergeRange =>
  isRecord(value) && typeof value.startTime === 'number' && typeof value.endTime === 'number';

/** Where the user cut a day's work blocks, and which spans they joined. */
export class ManualBlocks {
  private readonly boundaries: DailyList<number>;
  private readonly merges: DailyList<ManualMergeRange>;

  constructor(database: DocumentDatabase, stamps: DayStamps) {
    this.boundaries = new DailyList(database, stamps, {
      type: 'manualBlockBoundaries',
      field: 'timestamps',
      isEntry: (value) => typeof value === 'number',
      identity: String,
    });
    this.merges = new DailyList(database, stamps, {
      type: 'manualBlockMerges',
      field: 'ranges',
      isEntry: isMergeRange,
      identity: ({ startTime, endTime }) => `${startTime}-${endTime}`,
    });
  }

  boundariesOf(day: string, accountUuid: string | null): Promise<number[]> {
    return this.boundaries.read(day, accountUuid);
  }

  addBoundary(day: string, accountUuid: string | null, timestamp: number): Promise<number[]> {
    return this.boundaries.change(day, accountUuid, (timestamps) =>
      timestamps.includes(timestamp) ? null : [...timestamps, timestamp].sort((a, b) => a - b),
    );
  }

  removeBoundary(day: string, accountUuid: string | null, timestamp: number): Promise<number[]> {
    return this.boundaries.change(day, accountUuid, (timestamps) =>
      timestamps.includes(timestamp) ? timestamps.filter((one) => one !== timestamp) : null,
    );
  }

  mergesOf(day: string, accountUuid: string | null): Promise<ManualMergeRange[]> {
    return this.merges.read(day, accountUuid);
  }

  addMerge(day: string, accountUuid: string | null, span: TimeRange): Promise<ManualMergeRange[]> {
    return this.merges.change(day, accountUuid, (ranges) => withRange(ranges, span, Date.now()));
  }

  replaceMergesWithin(
    day: string,
    accountUuid: string | null,
    span: TimeRange,
    replacements: readonly ManualMergeRange[],
  ): Promise<ManualMergeRange[]> {
    return this.merges.change(day, accountUuid, (ranges) =>
      withSpanReplaced(ranges, span, replacements),
    );
  }

  async mergeAccount(from: string, to: string): Promise<void> {
    await this.boundaries.mergeAccount(from, to);
    await this.merges.mergeAccount(from, to);
  }
}
