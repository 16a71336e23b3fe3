import { KeyedQueues } from '@main/shared/queues/keyed-queues';

import type { EditorState } from './state/editor-state';

/** Keeps the download, the uploads and the release of one file apart. */
export class EntryQueues {
  private readonly queues = new KeyedQueues();

  constructor(
    private readonly state: EditorState,
    private readonly recheck: (entryId: string) => void,
  ) {}

  async run<Result>(entryId: string, task: () => Promise<Result>): Promise<Result> {
    try {
      return await this.queues.run(entryId, task);
    } finally {
      const run = this.state.runOf(entryId);
      if (run.needsLook && !this.isBusy(entryId)) {
        run.needsLook = false;
        this.recheck(entryId);
      }
    }
  }

  /** Whether anything runs or waits: for the file, or at all. */
  isBusy(entryId?: string): boolean {
    return this.queues.isBusy(entryId);
  }

  idle(entryId?: string): Promise<void> {
    return this.queues.idle(entryId);
  }
}
