import type { EditorParts } from '../parts';

/** When saves go up: the first at once, those within the delay after it together. */
export class UploadSchedule {
  constructor(
    private readonly parts: Pick<EditorParts, 'state' | 'timing'>,
    private readonly start: (entryId: string) => void,
  ) {}

  private get delayMs(): number {
    return this.parts.state.settings.uploadDelaySeconds * 1000;
  }

  afterSave(entryId: string, { isLive }: { isLive: boolean }): void {
    const { state } = this.parts;
    const run = state.runOf(entryId);
    run.hasLiveSave ||= isLive;
    if (run.scheduledUpload) {
      state.change();
      return;
    }
    const { lastUploadStart } = run;
    const sinceLast = lastUploadStart === null ? Infinity : Date.now() - lastUploadStart;
    // A clock that was put back must not hold a save for longer than the delay.
    const wait = isLive ? Math.min(this.delayMs, this.delayMs - sinceLast) : 0;
    this.schedule(entryId, wait);
  }

  schedule(entryId: string, waitMs: number): void {
    this.cancel(entryId);
    if (waitMs <= 0) {
      this.start(entryId);
      return;
    }
    const { state } = this.parts;
    const since = Date.now();
    const timer = setTimeout(() => this.startNow(entryId), waitMs);
    state.runOf(entryId).scheduledUpload = { timer, since, dueAt: since + waitMs };
    state.change();
  }

  startNow(entryId: string): void {
    if (this.cancel(entryId)) this.start(entryId);
  }

  startDue(): void {
    const { state } = this.parts;
    for (const entryId of this.waiting()) {
      const { scheduledUpload } = state.runOf(entryId);
      if (scheduledUpload && scheduledUpload.dueAt <= Date.now()) this.startNow(entryId);
    }
  }

  /** Answers whether an upload was waiting. */
  cancel(entryId: string): boolean {
    const { state } = this.parts;
    const run = state.runOf(entryId);
    if (!run.scheduledUpload) return false;
    clearTimeout(run.scheduledUpload.timer);
    run.scheduledUpload = null;
    state.change();
    return true;
  }

  /** After a failure that may pass by itself. Answers whether there will be another try. */
  retry(entryId: string): boolean {
    const { state, timing } = this.parts;
    const run = state.runOf(entryId);
    const wait = timing.retryMs[run.retries];
    if (wait === undefined || state.settings.uploadMode !== 'auto') return false;
    run.retries += 1;
    this.schedule(entryId, wait);
    return true;
  }

  /** The files that wait for their upload. */
  waiting(): string[] {
    const { state } = this.parts;
    return [...state.entries.keys()].filter((id) => state.runOf(id).scheduledUpload !== null);
  }

  followSettings(former: { uploadMode: string; uploadDelaySeconds: number }): void {
    const { state } = this.parts;
    const { uploadMode, uploadDelaySeconds } = state.settings;
    const entries = [...state.entries.values()];
    if (uploadMode === 'manual') {
      for (const entryId of this.waiting()) this.cancel(entryId);
    } else if (former.uploadMode === 'manual') {
      // What failed meanwhile has no retry.
      const unsent = entries.filter(
        ({ status, error }) => status === 'changed' || (status === 'error' && error?.retryable),
      );
      for (const { id } of unsent) this.start(id);
    } else if (uploadDelaySeconds !== former.uploadDelaySeconds) {
      const changed = entries.filter(({ status }) => status === 'changed');
      for (const { id } of changed) if (this.cancel(id)) this.afterSave(id, { isLive: true });
    }
  }
}
