import type { UpdateFeed } from './update-feed';

interface DownloadOptions {
  /** The one before, which may still clear up after it was cancelled. */
  former: UpdateDownload | null;
  /** Fails when nothing can be downloaded now. */
  openFeed: () => Promise<UpdateFeed>;
  /** The feed itself tells only of what fails later. */
  onNoStart: (error: unknown) => void;
}

/** One download, from the press of the button until its file lies ready or is given up. */
export class UpdateDownload {
  step: 'begins' | 'runs' | 'arrived' | 'cancelled' = 'begins';
  readonly finished: Promise<void>;
  private stop: () => void = () => undefined;

  constructor(options: DownloadOptions) {
    this.finished = this.run(options);
  }

  /** False when it is too late. */
  cancel(): boolean {
    // macOS gets the file as soon as it is there, and doesn't give it back.
    if (this.step === 'arrived' && process.platform === 'darwin') return false;
    this.stop();
    this.step = 'cancelled';
    return true;
  }

  private async run({ former, openFeed, onNoStart }: DownloadOptions): Promise<void> {
    await former?.finished.catch(() => undefined);
    let finished: Promise<unknown>;
    try {
      const feed = await openFeed();
      if (this.step === 'cancelled') return;
      this.step = 'runs';
      const download = feed.download();
      this.stop = download.cancel;
      finished = download.finished;
    } catch (error) {
      onNoStart(error);
      throw error;
    }
    await finished;
  }
}
