import type { UploadProgress } from '@common/attachments/records';
import type { Fault } from '@dev/site/faults/rules';
import { ACME, BETA } from '@dev/site/testing';
import { writeFileSync } from 'node:fs';
import path from 'node:path';
import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest';
import { performRequest } from '../requests/perform-request';
import { ACCOUNT, connectToSite, type ConnectedSite } from '../testing';
import { attachmentUpload } from './attachment-upload';

let site: ConnectedSite;

beforeAll(async () => {
  site = await connectToSite();
});
beforeEach(async () => {
  await site.control.reset();
  await site.signIn();
});
afterAll(() => site.stop());

describe('uploads', () => {
  const owner = 7;
  const file = (): string => path.join(site.home, 'Plans.pdf');
  const register = async (size: number): Promise<string> => {
    writeFileSync(file(), Buffer.alloc(size, 'x'));
    const { files } = await attachmentUpload.registerPaths(owner, [file()]);
    return files[0]?.token ?? '';
  };
  const presigned = async (): Promise<string> => {
    const query = '?fileName=Plans.pdf&fileSize=1';
    const url = `https://${ACME}/projects/api/v1/pendingfiles/presignedurl.json${query}`;
    const { body } = await performRequest({ accountUuid: ACCOUNT, url });
    return (JSON.parse(body) as { url: string }).url;
  };

  it('send the bytes without cookies and tell their progress', async () => {
    const told: number[] = [];
    const token = await register(300_000);
    const url = await presigned();
    const onProgress = ({ loaded }: UploadProgress) => told.push(loaded);
    const result = await attachmentUpload.uploadToken(owner, { token, url }, { onProgress });
    expect(result).toEqual({ ok: true, status: 200 });
    expect([told[0], told.at(-1)]).toEqual([0, 300_000]);
    const [put] = await site.control.requests({ method: 'PUT' });
    expect(put).toMatchObject({
      bodySize: 300_000,
      headers: { 'content-type': 'application/pdf' },
    });
    expect(put?.headers.cookie).toBeUndefined();
  });

  it('end when cancelled, and can be tried again', async () => {
    const held = await site.control.fault({ method: 'PUT', fault: { instead: 'hold' } });
    const upload = { token: await register(10), url: await presigned() };
    const first = attachmentUpload.uploadToken(owner, upload);
    await site.control.waitForRequests({ method: 'PUT' });
    expect(await attachmentUpload.uploadToken(owner, upload)).toMatchObject({ code: 'busy' });
    expect(attachmentUpload.cancelUpload('somebody else', upload.token)).toBe(false);
    expect(attachmentUpload.cancelUpload(owner, upload.token)).toBe(true);
    expect(await first).toMatchObject({ code: 'cancelled' });
    await held.remove();
    expect(await attachmentUpload.uploadToken(owner, upload)).toMatchObject({ ok: true });
  });

  it.each<[string, Fault, object]>([
    [
      'the storage refuses',
      { answer: { status: 403, body: '<Error><Code>AccessDenied</Code></Error>' } },
      { code: 'http', error: 'The file storage refused the upload (403 AccessDenied).' },
    ],
    [
      'the storage leads elsewhere',
      { answer: { status: 307, headers: { Location: `https://${BETA}/` } } },
      { code: 'network', error: expect.stringContaining('redirected') as string },
    ],
    [
      'a web page says that all is well',
      { answer: { body: '<!DOCTYPE html><p>Blocked by your company' } },
      { code: 'http' },
    ],
    ['the connection ends', { instead: 'close' }, { code: 'network' }],
    ['the time is over', { instead: 'hold' }, { code: 'timeout' }],
  ])('fail when %s', async (_name, fault, result) => {
    await site.control.fault({ method: 'PUT', fault });
    const upload = { token: await register(10), url: await presigned() };
    const options = { timeoutMs: 500 };
    expect(await attachmentUpload.uploadToken(owner, upload, options)).toMatchObject(result);
    expect(await site.control.requests({ host: BETA })).toEqual([]);
  });

  it('send no file that changed since it was chosen, and none to a foreign address', async () => {
    const token = await register(10);
    const foreign = { token, url: `https://${BETA}/?X-Amz-Signature=1` };
    expect(await attachmentUpload.uploadToken(owner, foreign)).toMatchObject({
      code: 'refused-url',
    });
    const url = await presigned();
    writeFileSync(file(), 'something else');
    expect(await attachmentUpload.uploadToken(owner, { token, url })).toMatchObject({
      code: 'changed',
    });
    expect(await site.control.requests({ method: 'PUT' })).toEqual([]);
  });
});
