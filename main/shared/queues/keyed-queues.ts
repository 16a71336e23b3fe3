import { SerialQueue } from './serial-queue';

/** One queue a key; a key whose queue is empty is forgotten. */
export class KeyedQueues {
  private readonly queues = new Map<string, { queue: SerialQueue; waiting: number }>();

  async run<Result>(key: string, task: () => Promise<Result>): Promise<Result> {
    const entry = this.queues.get(key) ?? { queue: new SerialQueue(), waiting: 0 };
    this.queues.set(key, entry);
    entry.waiting += 1;
    try {
      return await entry.queue.run(task);
    } finally {
      entry.waiting -= 1;
      if (entry.waiting === 0) this.queues.delete(key);
    }
  }

  /** Whether anything runs or waits: under the key, or at all. */
  isBusy(key?: string): boolean {
    return key === undefined ? this.queues.size > 0 : this.queues.has(key);
  }

  /** Completes once everything queued so far has settled: under the key, or at all. */
  async idle(key?: string): Promise<void> {
    const entries = key === undefined ? [...this.queues.values()] : [this.queues.get(key)];
    await Promise.all(entries.map((entry) => entry?.queue.idle()));
  }
}
