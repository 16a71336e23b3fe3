import { afterAll, beforeAll, expect, it } from 'vitest';
import type { SiteSession } from '../session-client';
import { ACME, startTestSite, type TestSite } from '../testing';

let test: TestSite;
let nora: SiteSession;

beforeAll(async () => {
  test = await startTestSite();
  nora = await test.signedIn();
});
afterAll(() => test.stop());

it('goes on with a cut download where it ended', async () => {
  const cookie = `lv-auth=${(await test.control.signIn(ACME, 'nora.lindqvist@acme.example')).session.token}`;
  const path = '/app/developer/files/cut.bin';
  await expect(nora.get(path)).rejects.toThrow();

  const from = 39_999_000;
  const resumed = test.visitor(ACME, {
    Cookie: cookie,
    Range: `bytes=${from}-`,
    'If-Range': '"cut.bin"',
  });
  const { status, headers, bytes } = await resumed.get(path);
  expect([status, headers['content-range'], bytes.length]).toEqual([
    206,
    `bytes ${from}-39999999/40000000`,
    1000,
  ]);
  expect(bytes[0]).toBe(from % 251);
});

it('keeps uploaded bytes only under the address that was signed for them', async () => {
  const { body } = await nora.get('/projects/api/v1/pendingfiles/presignedurl.json', {
    fileName: 'Notes & plans.txt',
    fileSize: 5,
  });
  const { url, ref } = body as { url: string; ref: string };
  const address = new URL(url);
  const storage = test.visitor(address.host);
  const sent = { body: 'hello', contentType: 'text/plain' };
  const forged = await storage.send('PUT', `${address.pathname}?X-Amz-Signature=0`, sent);
  expect([forged.status, forged.body]).toEqual([
    403,
    expect.stringContaining('<Code>SignatureDoesNotMatch</Code>'),
  ]);
  expect(test.world.pendingFiles.get(ref)?.content).toBeUndefined();

  const stored = await storage.send('PUT', address.pathname + address.search, sent);
  expect(stored.status).toBe(200);
  const kept = test.world.pendingFiles.get(ref)?.content;
  expect(kept && test.world.contents.read(kept).toString()).toBe('hello');
});

it('shows a picture of a text without a session, to whoever knows its whole address', async () => {
  const picture = Buffer.from([137, 80, 78, 71]);
  const form = new FormData();
  form.set('file', new File([picture], 'Plan.png', { type: 'image/png' }));
  const request = new Request('https://site.example/', { method: 'POST', body: form });
  const contentType = request.headers.get('content-type') ?? '';
  const body = Buffer.from(await request.arrayBuffer());
  const answer = await nora.send('POST', '/inlineImages/upload.json', { body, contentType });
  const { pathname } = new URL((answer.body as { location: string }).location);
  const visitor = test.visitor(ACME);
  expect((await visitor.get(pathname)).bytes).toEqual(picture);
  expect((await visitor.get(pathname.replace(/..$/, 'zz'))).status).toBe(404);
});
