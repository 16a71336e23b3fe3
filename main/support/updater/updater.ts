import { messageOf } from '@common/errors/message-of';
import type {
  UpdateCancelResult,
  UpdateCheckResult,
  UpdateDownloadResult,
  UpdateFeedEvent,
  UpdateInfo,
  UpdateState,
} from '@common/updates/records';
import { compare, isValid } from '@common/updates/versions';
import { getChannel, isManagedBuild } from '@main/shared/build-identity';
import { log } from '@main/shared/logger';
import { sendToOwnPages } from '@main/shared/registration';
import { relaunchApp } from '@main/shared/relaunch';
import { app } from 'electron';
import { scheduleChecks } from './check-schedule';
import { whyNoRoom, whyNotReplaceable } from './replaceable';
import { fetchReleaseHistory } from './release-history';
import { UpdateDownload } from './update-download';
import type { FeedAnswer, FeedListeners, OpenFeed, UpdateFeed } from './update-feed';

const LATER_MS = 24 * 60 * 60_000;
const LONGEST_MESSAGE = 300;
const INSTALL_LIMIT_MS = 30_000;

const errorText = (error: unknown): string =>
  error ? (messageOf(error).split('\n', 1)[0] ?? '') : 'Unknown error';

export function describeCheckResult(
  answer: FeedAnswer | null | undefined,
  running: string,
): UpdateCheckResult {
  const version = answer?.version;
  if (!version) return { success: false, status: 'failed', error: 'The update check did not run' };
  const isHigher = isValid(version) && isValid(running) && compare(version, running) > 0;
  return (answer.isNewer ?? isHigher)
    ? { success: true, status: 'available', version }
    : { success: true, status: 'up-to-date', latestVersion: version };
}

type Events<Type = UpdateFeedEvent> = Type extends UpdateFeedEvent ? Omit<Type, 'at'> : never;

/** Keeps an installed app up to date: it looks by itself, and downloads only when asked. */
export class Updater {
  #feed: Promise<UpdateFeed> | null = null;
  #schedule: ReturnType<typeof scheduleChecks> | null = null;
  /** The person's own checks that are under way, by when each began. */
  readonly #usersChecks = new Set<{ since: number }>();
  /** Versions for which the person chose Later, and when. */
  readonly #dismissed = new Map<string, number>();
  #running: UpdateDownload | null = null;
  /** Waits for the next quit. */
  #downloaded: { version: string; file?: string; download: UpdateDownload | null } | null = null;
  #lastEvent: UpdateFeedEvent | null = null;
  #installsAtQuit = false;
  /** While an install should start and may fail. */
  #onInstallFailure: ((reason: string) => void) | null = null;
  onOffer: (update: UpdateInfo) => void = () => {};

  constructor(private readonly openFeed: OpenFeed) {}

  start(): void {
    this.#schedule = scheduleChecks(async (label) => {
      try {
        await (await this.#open()).check();
        return true;
      } catch (error) {
        log('WARN', 'Updater', `${label} update check failed`, { error: errorText(error) });
        return false;
      }
    });
  }

  stop(): void {
    this.#schedule?.stop();
    this.#schedule = null;
  }

  /** Opened with the first check, which can wait for the app's windows. */
  #open(): Promise<UpdateFeed> {
    this.#feed ??= this.openFeed({ channel: getChannel(), listeners: this.#listeners }).catch(
      (error: unknown) => {
        this.#feed = null;
        throw error;
      },
    );
    return this.#feed;
  }

  readonly #listeners: FeedListeners = {
    checking: () => {
      log('INFO', 'Updater', 'Checking for updates...');
      this.#note({ type: 'checking' });
    },
    available: (update) => void this.#offer(update),
    notAvailable: (version) => {
      this.#note({ type: 'not-available', version });
      log('INFO', 'Updater', 'No updates available', { version });
      sendToOwnPages('update-not-available', { version });
    },
    progress: ({ percent, bytesPerSecond, transferred, total }) => {
      if (!this.#isAwaited) return;
      const progress = { percent: Math.round(percent), bytesPerSecond, transferred, total };
      sendToOwnPages('update-download-progress', progress);
    },
    cancelled: (version) => {
      this.#note({ type: 'cancelled', version });
      log('INFO', 'Updater', 'Update download cancelled', { version });
      // The person has asked for it again meanwhile.
      if (this.#running?.step === 'begins') return;
      sendToOwnPages('update-download-cancelled', { version });
    },
    downloaded: ({ version, releaseNotes, downloadedFile }) => {
      if (!this.#isAwaited) return this.#listeners.cancelled(version);
      if (this.#running) this.#running.step = 'arrived';
      this.#downloaded = { version, file: downloadedFile, download: this.#running };
      this.#note({ type: 'downloaded', version });
      log('INFO', 'Updater', 'Update downloaded and ready to install', { version });
      sendToOwnPages('update-downloaded', { version, releaseNotes });
    },
    error: (error) => {
      const message = errorText(error);
      this.#note({ type: 'error', message: message.slice(0, LONGEST_MESSAGE) });
      log('ERROR', 'Updater', 'Update error', { error: message });
      sendToOwnPages('update-error', { message });
      this.#onInstallFailure?.(message.slice(0, LONGEST_MESSAGE) || 'error');
    },
  };

  /** What was on its way when the person cancelled counts no more. */
  get #isAwaited(): boolean {
    return !this.#running || this.#running.step === 'runs';
  }

  #note(event: Events): void {
    this.#lastEvent = { ...event, at: new Date().toISOString() } as UpdateFeedEvent;
  }

  async #offer(update: Parameters<FeedListeners['available']>[0]): Promise<void> {
    const { version, releaseDate, releaseNotes } = update;
    const offeredAt = Date.now();
    this.#note({ type: 'available', version });
    if (this.#isPutOff(version)) {
      const message = 'Update available, but the user chose Later in the last day';
      log('INFO', 'Updater', message, { version });
      return;
    }
    log('INFO', 'Updater', 'Update available', { version, releaseDate });
    const history = await fetchReleaseHistory(getChannel(), app.getVersion(), version);
    // The window may stand open with an earlier offer of it.
    if (this.#dismissedSince(version, offeredAt)) return;
    const downloaded = this.#downloaded?.version === version;
    const info: UpdateInfo = { version, releaseDate, releaseNotes, downloaded, history };
    sendToOwnPages('update-available', info);
    this.onOffer(info);
  }

  #dismissedSince(version: string, time: number): boolean {
    return (this.#dismissed.get(version) ?? 0) > time;
  }

  /** Who asks after they chose Later wants to know again. */
  #isPutOff(version: string): boolean {
    return (
      this.#dismissedVersions().includes(version) &&
      [...this.#usersChecks].every(({ since }) => this.#dismissedSince(version, since))
    );
  }

  #dismissedVersions(): string[] {
    const oldest = Date.now() - LATER_MS;
    return [...this.#dismissed].flatMap(([version, at]) => (at > oldest ? [version] : []));
  }

  /** Also offers again what the person put off. */
  async check(): Promise<UpdateCheckResult> {
    const own = { since: Date.now() };
    this.#usersChecks.add(own);
    try {
      const answer = await (await this.#open()).check();
      if (answer) this.#schedule?.noteSuccess();
      return describeCheckResult(answer, app.getVersion());
    } catch (error) {
      return { success: false, status: 'failed', error: errorText(error) };
    } finally {
      this.#usersChecks.delete(own);
    }
  }

  async download(): Promise<UpdateDownloadResult> {
    if (!this.#running || this.#running.step === 'cancelled') {
      this.#running = new UpdateDownload({
        former: this.#running,
        openFeed: () => this.#openForDownload(),
        onNoStart: (error) => this.#listeners.error(new Error(errorText(error))),
      });
    }
    const running = this.#running;
    const failure = await running.finished.then(() => null, errorText);
    if (this.#running === running) this.#running = null;
    if (running.step === 'cancelled') return { success: false, cancelled: true };
    return failure === null ? { success: true } : { success: false, error: failure };
  }

  async #openForDownload(): Promise<UpdateFeed> {
    const problem = await whyNotReplaceable();
    if (problem) throw new Error(problem);
    const feed = await this.#open();
    // A download that is given up takes the one that waited with it.
    this.#downloaded = null;
    return feed;
  }

  /** Also takes back one that has arrived while the person pressed the button. */
  cancelDownload(): UpdateCancelResult {
    const arrived = this.#downloaded;
    const download = this.#running ?? arrived?.download;
    try {
      if (!download?.cancel()) return { success: false, error: 'No download is running' };
    } catch (error) {
      return { success: false, error: errorText(error) };
    }
    this.#downloaded = null;
    if (arrived) this.#listeners.cancelled(arrived.version);
    return { success: true };
  }

  dismiss(version: unknown): void {
    if (typeof version === 'string' && version) this.#dismissed.set(version, Date.now());
  }

  get isDownloading(): boolean {
    return this.#running !== null && this.#running.step !== 'cancelled';
  }

  state(): UpdateState {
    return {
      channel: getChannel(),
      selfUpdating: app.isPackaged && !isManagedBuild(),
      managedBuild: isManagedBuild(),
      lastEvent: this.#lastEvent && { ...this.#lastEvent },
      downloading: this.isDownloading,
      downloadedVersion: this.#downloaded?.version ?? null,
      dismissedVersions: this.#dismissedVersions(),
    };
  }

  /** Whether a version waits that there is room for; the windows hear when there is none. */
  async canInstall(): Promise<boolean> {
    if (!this.#downloaded) return false;
    const problem = await whyNoRoom(this.#downloaded.file);
    if (problem) this.#listeners.error(new Error(problem));
    return !problem;
  }

  /**
   * Has the quit that begins now end in a start as the version that waits; false when none does. The app
   * saves everything first: an installer ends what it finds running.
   */
  installAtQuit(): boolean {
    if (!this.#downloaded) return false;
    this.#installsAtQuit = true;
    const data = { version: this.#downloaded.version };
    const message = 'Restart to install: quitting first, installing once the windows are gone';
    log('INFO', 'Updater', message, data);
    return true;
  }

  /** Ends the app, at the end of every quit. */
  async finishQuit(): Promise<void> {
    if (!this.#installsAtQuit) return app.quit();
    this.#installsAtQuit = false;
    const limit = setTimeout(() => giveUp('timed-out'), INSTALL_LIMIT_MS);
    const giveUp = (reason: string): void => {
      clearTimeout(limit);
      if (!this.#onInstallFailure) return;
      this.#onInstallFailure = null;
      log('WARN', 'Updater', 'Install did not start; quitting instead', { reason });
      relaunchApp();
      app.quit();
    };
    this.#onInstallFailure = giveUp;
    try {
      (await this.#open()).quitAndInstall();
    } catch (error) {
      giveUp(errorText(error));
    }
  }
}
