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
import { whyNotReplaceable } from './replaceable';
import { fetchReleaseHistory } from './release-history';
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
  #running: { cancel(): void; isCancelled: boolean; finished: Promise<unknown> } | null = null;
  #downloadedVersion: string | null = null;
  #lastEvent: UpdateFeedEvent | null = null;
  #installsAtQuit = false;
  /** A restart was asked for: the app starts again also when nothing could be installed. */
  #comesBack = false;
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
      // What was on its way when the person cancelled doesn't begin anew.
      if (this.#running?.isCancelled) return;
      const progress = { percent: Math.round(percent), bytesPerSecond, transferred, total };
      sendToOwnPages('update-download-progress', progress);
    },
    cancelled: (version) => {
      this.#note({ type: 'cancelled', version });
      log('INFO', 'Updater', 'Update download cancelled', { version });
      sendToOwnPages('update-download-cancelled', { version });
    },
    downloaded: ({ version, releaseNotes }) => {
      this.#downloadedVersion = version;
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
    const downloaded = this.#downloadedVersion === version;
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
    const problem = await whyNotReplaceable();
    if (problem) return this.#refuseDownload(problem);
    const feed = await this.#open();
    // A download that was cancelled still clears up; the next one begins after it.
    while (this.#running?.isCancelled) await this.#running.finished.catch(() => undefined);
    if (!this.#running) {
      // A download that is given up takes the one that waited with it.
      this.#downloadedVersion = null;
      const { finished, cancel } = feed.download();
      this.#running = { finished, cancel, isCancelled: false };
    }
    const running = this.#running;
    try {
      await running.finished;
      return { success: true };
    } catch (error) {
      if (running.isCancelled) return { success: false, cancelled: true };
      return { success: false, error: errorText(error) };
    } finally {
      if (this.#running === running) this.#running = null;
    }
  }

  #refuseDownload(error: string): UpdateDownloadResult {
    this.#listeners.error(new Error(error));
    return { success: false, error };
  }

  cancelDownload(): UpdateCancelResult {
    if (!this.#running) return { success: false, error: 'No download is running' };
    try {
      this.#running.isCancelled = true;
      this.#running.cancel();
      return { success: true };
    } catch (error) {
      return { success: false, error: errorText(error) };
    }
  }

  dismiss(version: unknown): void {
    if (typeof version === 'string' && version) this.#dismissed.set(version, Date.now());
  }

  get isDownloading(): boolean {
    return this.#running !== null && !this.#running.isCancelled;
  }

  state(): UpdateState {
    return {
      channel: getChannel(),
      selfUpdating: app.isPackaged && !isManagedBuild(),
      managedBuild: isManagedBuild(),
      lastEvent: this.#lastEvent && { ...this.#lastEvent },
      downloading: this.isDownloading,
      downloadedVersion: this.#downloadedVersion,
      dismissedVersions: this.#dismissedVersions(),
    };
  }

  /** The app saves everything first: an installer ends what it finds running. */
  install(): void {
    this.#installsAtQuit = true;
    const data = { version: this.#downloadedVersion };
    const message = 'Restart to install: quitting first, installing once the windows are gone';
    log('INFO', 'Updater', message, data);
    app.quit();
  }

  /** Restarts the app as the version that waits; false when none does. */
  restart(): boolean {
    if (this.#downloadedVersion === null) return false;
    this.#comesBack = true;
    this.install();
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
      if (this.#comesBack) relaunchApp();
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
