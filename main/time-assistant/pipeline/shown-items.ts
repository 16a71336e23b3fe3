import type { DayTimeline } from '@common/time-assistant/records/day';
import type { SuggestedLog } from '@common/time-assistant/records/suggestions';
import type { WorkBlock } from '@common/time-assistant/records/work-blocks';

import type { Place } from './pipeline-data';

const MOST_DAYS = 14;

interface ShownDay {
  suggestions: Map<string, SuggestedLog>;
  blocks: Map<string, WorkBlock>;
}

/**
 * Suggestions and blocks as pages got them last. While a day goes on its parts change, and somebody
 * may decide about one that the day no longer has, or that is longer now.
 */
export class ShownItems {
  private readonly days = new Map<string, ShownDay>();

  note({ date, accountUuid = null, suggestedLogs, workBlocks }: DayTimeline): void {
    const key = keyOf({ date, accountUuid });
    const day = this.days.get(key) ?? { suggestions: new Map(), blocks: new Map() };
    for (const suggestion of suggestedLogs) day.suggestions.set(suggestion.id, suggestion);
    for (const block of workBlocks) day.blocks.set(block.id, block);
    this.days.delete(key);
    this.days.set(key, day);
    const [oldest] = this.days.keys();
    if (this.days.size > MOST_DAYS && oldest !== undefined) this.days.delete(oldest);
  }

  suggestion(id: string, place: Place): SuggestedLog | null {
    return this.days.get(keyOf(place))?.suggestions.get(id) ?? null;
  }

  block(id: string, place: Place): WorkBlock | null {
    return this.days.get(keyOf(place))?.blocks.get(id) ?? null;
  }

  clear(): void {
    this.days.clear();
  }
}

const keyOf = ({ date, accountUuid }: Place): string => `${accountUuid ?? ''}\n${date}`;
