import { app } from 'electron';
import path from 'node:path';

import { FileChangeWatcher } from '../files/file-change-watcher';
import { Broadcast } from './broadcast';
import type { EditorDependencies } from './dependencies';
import { EntryQueues } from './entry-queues';
import { Finishing } from './finishing/finishing';
import { LeftOpen } from './finishing/left-open';
import { Unlocks } from './finishing/unlocks';
import { Consent } from './opening/consent';
import { CopyDownload } from './opening/copy-download';
import { FileOpening } from './opening/file-opening';
import { FileQuestion } from './opening/file-question';
import { LinkOpening } from './opening/link-opening';
import { LinkProblem } from './opening/link-problem';
import { LocalOpening } from './opening/local-opening';
import { TokenRequests } from './opening/token-requests';
import type { EditorParts } from './parts';
import { AppUse } from './saving/app-use';
import { NewVersions } from './saving/new-versions';
import { Saves } from './saving/saves';
import { UnansweredVersions } from './saving/unanswered-versions';
import { UploadSchedule } from './saving/upload-schedule';
import { Uploads } from './saving/uploads';
import { EditorState } from './state/editor-state';
import { snapshotOf } from './state/snapshot';
import { StateFile } from './state/state-file';
import type { EditorTiming } from './timing';
import { createTools } from './tools';

/** Joins the editor's collaborators. Nothing is read or watched yet. */
export function composeEditor(dependencies: EditorDependencies, timing: EditorTiming) {
  const { showWindow, onNeedsAccount, logger } = dependencies;
  const tools = createTools(dependencies);
  const broadcast = new Broadcast(() => dependencies.broadcast(snapshotOf(state)), tools.log);
  const state: EditorState = new EditorState({
    onChange: () => broadcast.soon(),
    onStoredChange: () => stateFile.writeSoon(),
  });
  const stateFile = new StateFile(
    path.join(app.getPath('userData'), 'document-editor.json'),
    () => ({
      entries: [...state.entries.values()],
      leftOpen: [...state.leftOpen.values()],
      pendingUnlocks: state.pendingUnlocks,
    }),
    tools.log,
  );
  const watcher = new FileChangeWatcher({
    onSettled: (entryId) => {
      void saves.onSettled(entryId);
      // A lock file may have come or gone while the folder was watched anew.
      void appUse.onFolderActivity(entryId);
    },
    onMissing: (entryId) => void saves.onMissing(entryId),
    onFolderActivity: (entryId) => void appUse.onFolderActivity(entryId),
    logger,
    stabilityMs: timing.stabilityMs,
    missingGraceMs: timing.missingGraceMs,
    activityDelayMs: timing.activityDelayMs,
  });
  const queues = new EntryQueues(state, (entryId) => watcher.recheck(entryId));
  const parts: EditorParts = { state, stateFile, queues, watcher, tools, timing };

  // A failed upload shows in its entry.
  const schedule = new UploadSchedule(parts, (entryId) => void uploads.upload(entryId));
  const isOnToast = (entryId: string): boolean => dependencies.isUploadOnToast?.(entryId) ?? false;
  const unanswered = new UnansweredVersions(parts);
  const versions = new NewVersions(parts, { unanswered, isOnToast });
  const uploads: Uploads = new Uploads(parts, { schedule, versions, unanswered });
  const saves = new Saves(parts, schedule);
  const appUse = new AppUse(parts, { saves, uploads });
  const unlocks = new Unlocks(parts, (file) => files.isOpening(file));
  const local = new LocalOpening(parts, unlocks);
  const leftOpen = new LeftOpen(parts, (entry) => {
    state.add(entry);
    watcher.watch(entry.id, entry.localPath);
    watcher.recheck(entry.id);
    void appUse.onFolderActivity(entry.id);
    void local.renewLock(entry);
  });
  const finishing = new Finishing(parts, { schedule, uploads, unlocks, leftOpen });

  const problem = new LinkProblem(state, tools, showWindow);
  const download = new CopyDownload(parts, problem);
  const consent = new Consent(parts);
  const files: FileOpening = new FileOpening(parts, {
    local,
    download,
    problem,
    unlocks,
    leftOpen,
    consent,
    showWindow,
  });
  const question = new FileQuestion(state, showWindow);
  const tokenRequests = new TokenRequests(tools.log);
  const links = new LinkOpening(parts, {
    onNeedsAccount,
    files,
    question,
    problem,
    tokenRequests,
  });
  return {
    ...parts,
    saves,
    schedule,
    uploads,
    appUse,
    unlocks,
    finishing,
    leftOpen,
    problem,
    local,
    files,
    question,
    tokenRequests,
    links,
  };
}
