import { unwatchFile, watch, watchFile, type FSWatcher, type Stats } from 'node:fs';
import { stat } from 'node:fs/promises';
import path from 'node:path';

import { errorCode } from '@main/shared/files/busy-files';
import type { Logger } from '@main/shared/logger';

import { askDrive } from './drives';
import { signatureOf } from './file-signature';
import { isDiskFull } from './free-space';

export const DEFAULT_STABILITY_MS = 1500;
export const MISSING_GRACE_MS = 10_000;
export const ACTIVITY_DELAY_MS = 1000;

const POLL_INTERVAL_MS = 5000;

interface WatcherOptions {
  /** A changed file has come to rest; also after a recheck that found nothing new. */
  onSettled(id: string, status: Stats): void;
  onMissing(id: string): void;
  /** Something else changed in the file's folder, where apps keep their lock files. */
  onFolderActivity?(id: string): void;
  logger?: Pick<Logger, 'log'>;
  /** How long a file must rest, and how often it is looked at until it does. */
  stabilityMs?: number;
  /** How long a file may be away, as it is in the middle of many apps' saves. */
  missingGraceMs?: number;
  /** How long the folder must rest before `onFolderActivity`. */
  activityDelayMs?: number;
  /** How often a file is looked at whose folder can't be watched, or tells little. */
  pollIntervalMs?: number;
}

interface WatchedFile {
  id: string;
  path: string;
  name: string;
  folderWatch: FSWatcher | null;
  isPolled: boolean;
  nextCheck: NodeJS.Timeout | null;
  activityReport: NodeJS.Timeout | null;
  /** Size and time of change at the last check. */
  lastSignature: string | null;
  missingSince: number | null;
  /** Whether a full disk was met since the file last rested. */
  metFullDisk: boolean;
  /** The signature under which it rested after that. */
  fullDiskSignature: string | null;
  isRoomAsked: boolean;
}

const ignoresCase = process.platform === 'win32' || process.platform === 'darwin';

function comparable(name: string): string {
  const composed = name.normalize('NFC');
  return ignoresCase ? composed.toLowerCase() : composed;
}

/**
 * Tells when files were saved. It watches their folders, because most apps save by putting a new
 * file in the old one's place, and a watch on the file itself would stay with the old one.
 */
export class FileChangeWatcher {
  readonly stabilityMs: number;
  private readonly missingGraceMs: number;
  private readonly activityDelayMs: number;
  private readonly files = new Map<string, WatchedFile>();

  constructor(private readonly options: WatcherOptions) {
    this.stabilityMs = options.stabilityMs ?? DEFAULT_STABILITY_MS;
    this.missingGraceMs = options.missingGraceMs ?? MISSING_GRACE_MS;
    this.activityDelayMs = options.activityDelayMs ?? ACTIVITY_DELAY_MS;
  }

  /** Ends an earlier watch under the same id. */
  watch(id: string, filePath: string): void {
    this.unwatch(id);
    const file: WatchedFile = {
      id,
      path: filePath,
      name: comparable(path.basename(filePath)),
      folderWatch: null,
      isPolled: false,
      nextCheck: null,
      activityReport: null,
      lastSignature: null,
      missingSince: null,
      metFullDisk: false,
      fullDiskSignature: null,
      isRoomAsked: false,
    };
    this.files.set(id, file);
    this.watchFolder(file);
    // Windows tells little of what other computers change on a network share.
    if (process.platform === 'win32' && filePath.startsWith('\\\\')) this.poll(file);
  }

  /** Looks at a file at once. */
  recheck(id: string): void {
    const file = this.files.get(id);
    if (file) this.scheduleCheck(file, 0);
  }

  /** Whether any file changed a moment ago, and may change on. */
  isSettling(): boolean {
    return [...this.files.values()].some(({ nextCheck }) => nextCheck !== null);
  }

  /** Whether the disk was full while the file was last written. There may be room again since. */
  metFullDisk(id: string): boolean {
    const file = this.files.get(id);
    if (!file) return false;
    const { metFullDisk, fullDiskSignature, lastSignature } = file;
    return metFullDisk || (fullDiskSignature !== null && fullDiskSignature === lastSignature);
  }

  unwatch(id: string): void {
    const file = this.files.get(id);
    if (!file) return;
    this.files.delete(id);
    file.folderWatch?.close();
    if (file.nextCheck) clearTimeout(file.nextCheck);
    if (file.activityReport) clearTimeout(file.activityReport);
    if (file.isPolled) unwatchFile(file.path);
  }

  closeAll(): void {
    for (const id of [...this.files.keys()]) this.unwatch(id);
  }

  private watchFolder(file: WatchedFile): void {
    file.folderWatch?.close();
    file.folderWatch = null;
    try {
      const folderWatch = watch(path.dirname(file.path), { persistent: false });
      file.folderWatch = folderWatch;
      folderWatch.on('change', (_event, name) => this.noteChange(file, name?.toString() ?? ''));
      folderWatch.on('error', (error) => {
        if (file.folderWatch !== folderWatch || !this.isWatched(file)) return;
        this.warn('Folder watch failed', file, error);
        folderWatch.close();
        file.folderWatch = null;
        this.poll(file);
        // Polling tells only of what changes from now on.
        this.scheduleCheck(file);
        this.options.onMissing(file.id);
      });
    } catch (error) {
      if (!file.isPolled) this.warn('Could not watch a file folder', file, error);
      // Linux watches only so many folders for all programs together.
      this.poll(file);
    }
  }

  private noteChange(file: WatchedFile, changedName: string): void {
    if (!this.isWatched(file)) return;
    void this.noteRoom(file);
    // The folder tells of itself as its drive goes, and then no more, though it may be back at once.
    // The next check takes the file for a new one, and watches its folder anew.
    if (changedName === path.basename(path.dirname(file.path))) file.lastSignature = null;
    if (!changedName || comparable(changedName) === file.name) {
      this.scheduleCheck(file);
      return;
    }
    if (file.activityReport) clearTimeout(file.activityReport);
    file.activityReport = setTimeout(() => {
      file.activityReport = null;
      this.options.onFolderActivity?.(file.id);
      if (this.isWatched(file)) this.scheduleCheck(file);
    }, this.activityDelayMs);
  }

  /** A save brings thousands of changes: one question waits at a time, for all that came before it. */
  private async noteRoom(file: WatchedFile): Promise<void> {
    if (file.metFullDisk || file.isRoomAsked) return;
    file.isRoomAsked = true;
    const isFull = await askDrive(file.path, () => {
      file.isRoomAsked = false;
      return isDiskFull(path.dirname(file.path));
    });
    if (isFull) file.metFullDisk = true;
  }

  private poll(file: WatchedFile): void {
    if (file.isPolled) return;
    file.isPolled = true;
    const interval = this.options.pollIntervalMs ?? POLL_INTERVAL_MS;
    const options = { interval, persistent: false };
    watchFile(file.path, options, (status, former) => {
      if (signatureOf(status) !== signatureOf(former)) this.scheduleCheck(file);
    });
  }

  /** Each change puts the check off, so that a burst of them ends in one. */
  private scheduleCheck(file: WatchedFile, delayMs = this.stabilityMs): void {
    if (file.nextCheck) clearTimeout(file.nextCheck);
    file.nextCheck = setTimeout(() => {
      file.nextCheck = null;
      void this.check(file);
    }, delayMs);
  }

  private async check(file: WatchedFile): Promise<void> {
    const look = askDrive(file.path, () => stat(file.path));
    const status = await look.catch((error: unknown) => errorCode(error) ?? 'unknown');
    // What changed meanwhile has its own check coming.
    if (!this.isWatched(file) || file.nextCheck) return;
    if (status === 'ENOENT') this.noteAbsence(file);
    else if (typeof status === 'string') this.scheduleCheck(file);
    else this.notePresence(file, status);
  }

  private noteAbsence(file: WatchedFile): void {
    file.missingSince ??= performance.now();
    if (performance.now() - file.missingSince < this.missingGraceMs) {
      this.scheduleCheck(file);
      return;
    }
    file.missingSince = null;
    file.lastSignature = null;
    // The watch ends with its folder, and hears nothing of one that takes its place.
    this.watchFolder(file);
    this.options.onMissing(file.id);
  }

  private notePresence(file: WatchedFile, status: Stats): void {
    file.missingSince = null;
    const signature = signatureOf(status);
    if (signature === file.lastSignature) {
      if (file.metFullDisk) file.fullDiskSignature = signature;
      file.metFullDisk = false;
      this.options.onSettled(file.id, status);
      return;
    }
    file.lastSignature = signature;
    // It may lie in a new folder of the same name, of which the watch hears nothing.
    this.watchFolder(file);
    this.scheduleCheck(file);
  }

  private isWatched(file: WatchedFile): boolean {
    return this.files.get(file.id) === file;
  }

  private warn(message: string, { id }: WatchedFile, error: unknown): void {
    this.options.logger?.log('WARN', 'DocumentEditor', message, { id, code: errorCode(error) });
  }
}
