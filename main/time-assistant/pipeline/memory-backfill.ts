import { setTimeout as pause } from 'node:timers/promises';

import { messageOf } from '@common/errors/message-of';
import { isLocalDay } from '@common/time/local-day';
import { log } from '@main/shared/logger';

import type { PipelineData } from './pipeline-data';

const BEFORE_START_MS = 30_000;
const BETWEEN_DAYS_MS = 1000;
const MOST_DAYS = 21;

interface BackfillParts {
  data: Pick<PipelineData, 'getSuggestedLogs' | 'projectGuess'>;
  /** Builds a day, which remembers its projects. */
  rememberDay: (date: string, accountUuid: string) => Promise<void>;
}

/** Looks once through an account's earlier days for work that guesses can build on. */
export class MemoryBackfill {
  private readonly underWay = new Set<string>();

  constructor(private readonly parts: BackfillParts) {}

  /** Leaves out the day whose build began this. */
  start(accountUuid: string, builtDate: string): void {
    if (this.underWay.has(accountUuid)) return;
    if (this.parts.data.projectGuess.isBackfilled(accountUuid)) return;
    this.underWay.add(accountUuid);
    this.run(accountUuid, builtDate)
      .catch((error: unknown) => {
        log('ERROR', 'TimeTrackingPipeline', 'memory backfill failed', { error: messageOf(error) });
      })
      .finally(() => this.underWay.delete(accountUuid));
  }

  private async run(accountUuid: string, builtDate: string): Promise<void> {
    const { data, rememberDay } = this.parts;
    await pause(BEFORE_START_MS, undefined, { ref: false });
    const states = await data.getSuggestedLogs({ accountUuid });
    const dates = states
      .filter(({ projectId, loggedProject }) => projectId ?? loggedProject?.projectId)
      .map(({ date }) => date)
      .filter((date) => isLocalDay(date) && date !== builtDate);
    for (const date of [...new Set(dates)].sort().slice(-MOST_DAYS).reverse()) {
      await rememberDay(date ?? '', accountUuid);
      await pause(BETWEEN_DAYS_MS, undefined, { ref: false });
    }
    data.projectGuess.markBackfilled(accountUuid);
  }
}
