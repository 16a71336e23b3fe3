import type { AccountRecord } from '@common/accounts/records';
import { attachmentUpload } from '@main/accounts/uploads/attachment-upload';
import { download } from '@main/document-editor/files/file-download';
import { getFile, presignUpload } from '@main/document-editor/files/files-api';
import { session } from 'electron';
import { createReadStream, createWriteStream } from 'node:fs';
import https from 'node:https';
import { pipeline } from 'node:stream/promises';

export interface TransferTask {
  kind: 'upload' | 'download';
  /** The least that any program does for it, to compare with. */
  isPlain: boolean;
  account: AccountRecord;
  token: string;
  fileId: string;
  path: string;
  size: number;
}

export interface TransferResult {
  ms: number;
  /** How much the process grew at most, in megabytes. */
  grownMb: number;
}

const PIECE_BYTES = 262_144;

/** Carries out one transfer in a process of its own, as the app's main process does. */
process.once('message', (task: TransferTask) => {
  void measure(task).then((result) => {
    process.send?.(result);
    process.disconnect();
  });
});

async function measure(task: TransferTask): Promise<TransferResult> {
  const { account, token, fileId, path, size } = task;
  const url = account.account.installation.url;
  const cookie = { url, name: 'lv-auth', value: token, httpOnly: true, secure: true };
  await session.fromPartition(`persist:account_${account.uuid}`).cookies.set(cookie);
  const found = await getFile(account, fileId);
  const presigned = await presignUpload(account, 'Recording.mov', size);
  if (!found.ok || !presigned.ok) throw new Error('The site gave no addresses');
  const address = new URL(found.file.downloadURL ?? '', url).href;
  const { files } = await attachmentUpload.registerPaths('bench', [path]);

  const before = process.memoryUsage.rss();
  let most = before;
  const timer = setInterval(() => (most = Math.max(most, process.memoryUsage.rss())), 20);
  const start = performance.now();
  if (task.isPlain) {
    await plainTransfer(task, task.kind === 'upload' ? presigned.url : address);
  } else {
    const upload = { token: files[0]?.token ?? '', url: presigned.url };
    const result =
      task.kind === 'upload'
        ? await attachmentUpload.uploadToken('bench', upload)
        : await download(account, address, path, { expectedSize: size });
    if (!result.ok) throw new Error(result.error);
  }
  const ms = performance.now() - start;
  clearInterval(timer);
  return { ms, grownMb: (most - before) / 1e6 };
}

function plainTransfer({ kind, path, size, token }: TransferTask, address: string): Promise<void> {
  return new Promise((resolve, reject) => {
    const isUpload = kind === 'upload';
    const request = https.request(address, {
      method: isUpload ? 'PUT' : 'GET',
      headers: isUpload ? { 'Content-Length': size } : { Cookie: `lv-auth=${token}` },
    });
    request.on('error', reject);
    request.on('response', (response) => {
      if (isUpload) response.resume().on('end', resolve);
      else
        pipeline(response, createWriteStream(path, { highWaterMark: PIECE_BYTES })).then(
          resolve,
          reject,
        );
    });
    if (isUpload)
      pipeline(createReadStream(path, { highWaterMark: PIECE_BYTES }), request).catch(reject);
    else request.end();
  });
}
