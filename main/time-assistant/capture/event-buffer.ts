import type { RawEvent } from '@common/time-assistant/records/capture';
import type { Logger } from '@main/shared/logger';

/** Some two days of work, for a disk that takes nothing. */
const MOST_WAITING = 20_000;

interface EventBufferOptions {
  write: (events: RawEvent[]) => Promise<unknown>;
  /** How long events may wait for others. */
  periodMs: () => number;
  log: Logger['log'];
}

/** Writes events in small batches; those of a write that failed go first in the next. */
export class EventBuffer {
  private waiting: RawEvent[] = [];
  private timer: NodeJS.Timeout | null = null;
  private writing: Promise<void> | null = null;
  /** Moves when the events are dropped: what a failing write still holds then is dropped too. */
  private generation = 0;

  constructor(private readonly options: EventBufferOptions) {}

  add(event: RawEvent): void {
    this.waiting.push(event);
    this.schedule();
  }

  /** Answers once everything recorded so far is written, or was refused. */
  async flush(): Promise<void> {
    this.rest();
    while (this.writing) await this.writing;
    if (this.waiting.length === 0) return;
    this.writing = this.write();
    await this.writing;
  }

  discard(): void {
    this.generation += 1;
    this.waiting = [];
  }

  /** What waits is written with the next event, or by `flush`. */
  rest(): void {
    if (this.timer) clearTimeout(this.timer);
    this.timer = null;
  }

  private async write(): Promise<void> {
    const events = this.waiting;
    const { generation } = this;
    this.waiting = [];
    try {
      await this.options.write(events);
    } catch (error) {
      const data = { error: String(error), count: events.length };
      this.options.log('ERROR', 'TimeAssistant', 'Failed to flush event buffer', data);
      if (generation !== this.generation) return;
      this.waiting = [...events, ...this.waiting].slice(-MOST_WAITING);
      this.schedule();
    } finally {
      this.writing = null;
    }
  }

  private schedule(): void {
    this.timer ??= setTimeout(() => {
      this.timer = null;
      void this.flush();
    }, this.options.periodMs());
  }
}
