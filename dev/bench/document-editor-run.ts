import type { AccountRecord } from '@common/accounts/records';
import { DocumentEditorService } from '@main/document-editor/service/document-editor-service';
import { session } from 'electron';
import { setTimeout as pause } from 'node:timers/promises';

export interface EditorTask {
  account: AccountRecord;
  token: string;
}

/** "upload" answers when the next one has ended. */
export type EditorStep = { idleMs: number } | { link: string } | 'upload';

export interface EditorAnswer {
  localPath: string;
  files: number;
  /** Of one core, in percent. */
  load: number;
  /** How much the process grew at most since the last answer, in megabytes. */
  grownMb: number;
}

const service = new DocumentEditorService({
  logger: { log: () => undefined },
  showWindow: () => undefined,
  onNeedsAccount: () => undefined,
  broadcast: () => undefined,
  prompt: () => Promise.resolve(0),
});

let before = 0;
let most = 0;

/** Runs the editor in a process of its own, as the app's main process does. */
process.once('message', ({ account, token }: EditorTask) => {
  const url = account.account.installation.url;
  const cookie = { url, name: 'lv-auth', value: token, httpOnly: true, secure: true };
  void session
    .fromPartition(`persist:account_${account.uuid}`)
    .cookies.set(cookie)
    .then(() => service.start({ accounts: [account], settings: { documentEditorUploadDelay: 0 } }))
    .then(() => process.on('message', (step: EditorStep) => void take(step)))
    .then(() => process.send?.('started'));
});

async function take(step: EditorStep): Promise<void> {
  before = process.memoryUsage.rss();
  most = before;
  const timer = setInterval(() => (most = Math.max(most, process.memoryUsage.rss())), 20);
  let load = 0;
  if (step === 'upload') {
    const [entry] = service.entries.values();
    const former = entry?.lastUploadedAt;
    while (entry?.lastUploadedAt === former) await pause(20);
  } else if ('link' in step) {
    const opened = await service.openLink(step.link);
    if (!opened.success) throw new Error(opened.error);
  } else {
    clearInterval(timer);
    const start = process.cpuUsage();
    await pause(step.idleMs);
    const { user, system } = process.cpuUsage(start);
    load = ((user + system) / 1000 / step.idleMs) * 100;
  }
  clearInterval(timer);
  const [entry] = service.entries.values();
  const answer: EditorAnswer = {
    localPath: entry?.localPath ?? '',
    files: service.entries.size,
    load,
    grownMb: (most - before) / 1e6,
  };
  process.send?.(answer);
}
