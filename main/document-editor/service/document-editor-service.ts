import type { AccountRecord } from '@common/accounts/records';
import type {
  DocumentEditorEntry,
  DocumentEditorSettings,
  DocumentEditorState,
} from '@common/document-editor/records';
import { documentEditorSettingsOf } from '@common/settings/document-editor';
import type { SettingsRecord } from '@common/settings/records';
import type { Outcome } from '@common/shell/records';
import { writeAtSessionEnd } from '@main/shared/session-end';
import { withinTime } from '@main/shared/time-limit';
import type { BrowserWindow } from 'electron';
import { rm } from 'node:fs/promises';

import { DRIVE_LIMIT_MS, isThere } from '../files/drives';
import { linkHandler } from '../links/link-handler';
import { composeEditor } from './compose-editor';
import type { EditorDependencies } from './dependencies';
import { failed, UNKNOWN_FILE } from './failures';
import { leftBehindQuestion, type EndOfEditing } from './finishing/left-behind-question';
import { quitSummaryOf, type QuitSummary } from './finishing/quit-summary';
import { defaultFolder, editingFolder, stagingFolder } from './folders';
import type { LinkContext } from './link-context';
import { tellOfConflict } from './saving/new-versions';
import { sendUnsent } from './saving/send-unsent';
import { finishArrivals } from './state/arrivals';
import { snapshotOf } from './state/snapshot';
import { EDITOR_TIMING, type EditorTiming } from './timing';

const TURNING_OFF: EndOfEditing = {
  action: 'Turn off',
  unsentFate:
    'Your changes stay on this computer, but nothing uploads them while the Document Editor is off.',
  openFate: 'What you save there is not uploaded while the Document Editor is off.',
};

/** Opens files of the service in the person's own apps and brings every save back as a version. */
export class DocumentEditorService {
  private readonly editor;
  /** Completes when the list of an earlier run is taken up. Written before, it would be lost. */
  private started: Promise<void> | null = null;

  constructor(dependencies: EditorDependencies, timing: EditorTiming = EDITOR_TIMING) {
    this.editor = composeEditor(dependencies, timing);
  }

  get entries(): ReadonlyMap<string, DocumentEditorEntry> {
    return this.editor.state.entries;
  }

  get settings(): DocumentEditorSettings {
    return this.editor.state.settings;
  }

  async start(options: {
    accounts: readonly AccountRecord[];
    settings: Partial<SettingsRecord> | null;
  }): Promise<void> {
    const { state, tools, unlocks } = this.editor;
    state.isEnabled = true;
    this.setAccounts(options.accounts);
    this.updateSettings(options.settings);
    this.started ??= this.takeUpEntries();
    await this.started;
    void unlocks.retry();
    const { uploadMode } = state.settings;
    tools.log('INFO', 'Document Editor started', { entries: state.entries.size, uploadMode });
    state.change();
  }

  /** What was saved while the app didn't run goes up now. */
  private async takeUpEntries(): Promise<void> {
    const { state, stateFile, leftOpen } = this.editor;
    // Copies that an upload left when the app died.
    await rm(stagingFolder(), { recursive: true, force: true }).catch(() => undefined);
    const stored = await stateFile.read();
    for (const entry of stored.entries) state.entries.set(entry.id, entry);
    state.pendingUnlocks = [...stored.pendingUnlocks, ...state.pendingUnlocks];
    writeAtSessionEnd('the files being edited', () => stateFile.writeNow());
    const copies = finishArrivals(state).then(() =>
      Promise.all([
        leftOpen.takeUp(stored.leftOpen),
        ...stored.entries.map((entry) => this.takeUpCopy(entry)),
      ]),
    );
    // What lies on a drive that doesn't answer is taken up once it does.
    await withinTime(copies, DRIVE_LIMIT_MS);
  }

  private async takeUpCopy({ id, name, localPath, status }: DocumentEditorEntry): Promise<void> {
    const { state, watcher, appUse, tools } = this.editor;
    const isHere = await isThere(localPath);
    if (!state.entries.has(id)) return;
    // A copy that is away now may come back, as one on a drive that isn't connected yet.
    watcher.watch(id, localPath);
    if (isHere) {
      state.runOf(id).isCatchingUp = true;
      watcher.recheck(id);
      void appUse.onFolderActivity(id);
      // Nothing that is saved there goes up before the person has chosen.
      if (status === 'conflict') tellOfConflict(tools, name);
    } else {
      state.patch(id, { status: 'missing' });
    }
  }

  async stop(): Promise<void> {
    if (!this.started) return;
    await this.started;
    const { schedule, watcher, appUse, leftOpen, unlocks, question, stateFile, files } =
      this.editor;
    const dropped = files.dropDownloads();
    if ((await sendUnsent(this.editor, this.editor)) === 'timed-out') this.tellOfUnsent();
    for (const entryId of schedule.waiting()) schedule.cancel(entryId);
    watcher.closeAll();
    appUse.stop();
    leftOpen.stop();
    unlocks.stop();
    question.dismiss();
    // The rest may take longer than the app has.
    await stateFile.writeNow().catch(() => undefined);
    await dropped;
    await stateFile.writeNow().catch(() => undefined);
  }

  private tellOfUnsent(): void {
    const { state, queues, tools } = this.editor;
    const names = [...state.entries.values()]
      .filter(({ id }) => queues.isBusy(id))
      .map(({ name }) => name);
    const title =
      names.length === 1
        ? `${names[0]} isn't on Lumivane yet`
        : `${names.length} files aren't on Lumivane yet`;
    tools.notify(title, 'The upload goes on the next time Lumivane Desktop starts.');
  }

  getState(): DocumentEditorState {
    return snapshotOf(this.editor.state);
  }

  notifyStateChanged(): void {
    this.editor.state.change();
  }

  isDefaultHandler(): boolean {
    return linkHandler.isThisApp;
  }

  /** The editing folder in use. */
  folder(): string {
    return editingFolder(this.settings);
  }

  defaultFolder(): string {
    return defaultFolder();
  }

  setAccounts(accounts: readonly AccountRecord[]): void {
    const { state, tokenRequests, unlocks, uploads } = this.editor;
    state.accounts = accounts.filter(({ uuid }) => uuid);
    for (const account of state.accounts) {
      tokenRequests.follow(account, (uuid) => state.accounts.find((one) => one.uuid === uuid));
    }
    if (this.started) {
      void unlocks.retry();
      uploads.takeUpReturnedAccounts();
    }
    state.change();
  }

  updateSettings(settings: Partial<SettingsRecord> | null): void {
    const { state, schedule } = this.editor;
    const former = state.settings;
    state.settings = documentEditorSettingsOf(settings);
    schedule.followSettings(former);
    state.change();
  }

  /** Looks at every file now. */
  recheckAll(): void {
    const { state, watcher, schedule, unlocks } = this.editor;
    for (const entryId of state.entries.keys()) watcher.recheck(entryId);
    // Timers stand still while the computer sleeps.
    schedule.startDue();
    void unlocks.retry();
  }

  openLink(link: string, context?: Partial<LinkContext>): Promise<Outcome> {
    return this.editor.links.openLink(link, context);
  }

  openLocal(entryId: string): Promise<Outcome> {
    return this.editor.local.openLocal(entryId);
  }

  reveal(entryId: string): Promise<Outcome> {
    return this.editor.local.reveal(entryId);
  }

  /** Answers the which-file question; null means none of them. */
  choose(requestId: string, candidateId: string | null): Outcome {
    return this.editor.question.choose(requestId, candidateId);
  }

  dismissLinkProblem(): Outcome {
    this.editor.problem.clear();
    return { success: true };
  }

  upload(entryId: string): Promise<Outcome> {
    return this.editor.uploads.uploadAsAsked(entryId);
  }

  /** "upload" keeps the person's version, "download" the service's. */
  async resolveConflict(entryId: string, choice: 'upload' | 'download'): Promise<Outcome> {
    const { state, uploads, files } = this.editor;
    const entry = state.entries.get(entryId);
    if (!entry) return UNKNOWN_FILE;
    if (choice === 'upload') {
      // Their version is known from now on, also to later tries and after a restart.
      const latestVersion = entry.conflict?.latestVersion ?? entry.latestVersion;
      state.patch(entryId, { status: 'changed', latestVersion });
      return uploads.upload(entryId);
    }
    const account = state.accountFor(entry);
    if (!account) return failed('The account for this file is no longer signed in.');
    const { fileId } = entry;
    const request = { account, fileId, version: null, intentProven: true, replaceLocal: true };
    return files.openFile(request);
  }

  hasWaitingUploads(): boolean {
    const { schedule, queues, watcher } = this.editor;
    return schedule.waiting().length > 0 || queues.isBusy() || watcher.isSettling();
  }

  finish(entryId: string): Promise<Outcome> {
    return this.editor.finishing.finish(entryId);
  }

  discard(entryId: string): Promise<Outcome> {
    return this.editor.finishing.discard(entryId);
  }

  async quitSummary(): Promise<QuitSummary> {
    await this.editor.saves.noticeRecent();
    return quitSummaryOf(this.editor.state);
  }

  /**
   * To be asked before the choice to turn the editor off is stored. Sends what isn't on the service
   * yet, and asks the person about what then stays behind. False: they keep the editor on.
   */
  async mayTurnOff(parent: BrowserWindow | null = null): Promise<boolean> {
    await sendUnsent(this.editor, this.editor);
    const summary = await quitSummaryOf(this.editor.state, { isForGood: true });
    const question = leftBehindQuestion(summary, TURNING_OFF);
    return question === null || this.editor.tools.ask(question, parent);
  }
}
