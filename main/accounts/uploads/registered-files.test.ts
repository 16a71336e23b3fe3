import { mkdirSync, mkdtempSync, rmSync, truncateSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterAll, describe, expect, it } from 'vitest';
import { pastedName } from './pasted-name';
import { FileRegistry } from './registered-files';
import { checkUploadUrl, uploadHeaders, uploadTimeoutMs } from './upload-address';

const folder = mkdtempSync(path.join(tmpdir(), 'uploads-'));
afterAll(() => rmSync(folder, { recursive: true }));

function fileOf(size: number): string {
  const file = path.join(folder, `${size}.txt`);
  writeFileSync(file, '');
  truncateSync(file, size);
  return file;
}

describe('files for upload', () => {
  it('are taken or skipped with the reason', async () => {
    mkdirSync(path.join(folder, 'folder'));
    const paths = [
      fileOf(262_144_000),
      fileOf(262_144_001),
      fileOf(0),
      path.join(folder, 'folder'),
      path.join(folder, 'missing'),
      'relative.txt',
    ];
    const { files, skipped } = await new FileRegistry().addPaths(1, paths);
    expect(files).toMatchObject([{ name: '262144000.txt', type: 'text/plain' }]);
    expect(skipped).toEqual([
      { name: '262144001.txt', reason: 'too-large', size: 262_144_001 },
      { name: '0.txt', reason: 'empty' },
      { name: 'folder', reason: 'folder' },
      { name: 'missing', reason: 'unreadable' },
    ]);
  });

  it('are 50 an owner', async () => {
    const registry = new FileRegistry();
    const many = Array.from({ length: 51 }, () => fileOf(1));
    const { files, skipped } = await registry.addPaths(1, many);
    expect([files.length, skipped]).toEqual([50, [{ name: '1.txt', reason: 'too-many' }]]);
    expect(registry.find(2, files[0]?.token ?? '')).toBeUndefined();
    expect((await registry.addPaths(2, [fileOf(1)])).files).toHaveLength(1);
  });

  it('are skipped when pasted too large, without their bytes', () => {
    const item = { name: 'film.mp4', type: 'video/mp4', size: 52_428_801 };
    expect(new FileRegistry().addPasted(1, [item]).skipped).toEqual([
      { name: 'film.mp4', reason: 'pasted-too-large', size: 52_428_801 },
    ]);
  });
});

it.each([
  ['', 'image/png', 'pasted-file.png'],
  ['C:\\shots\\one\u0007.png', 'image/png', 'one.png'],
  ['shot', 'image/jpeg', 'shot.jpg'],
  ['notes.txt', 'image/png', 'notes.txt'],
  [`${'ä'.repeat(250)}.docx`, '', `${'ä'.repeat(195)}.docx`],
])('pasted "%s" of type "%s" is named %s', (name, type, named) => {
  expect(pastedName(name, type)).toBe(named);
});

it.each([
  ['https://s3.eu-west-1.cloud.example/b/k?X-Amz-Signature=1', 'fine'],
  ['https://my-bucket.s3.dualstack.us-gov-east-1.cloud.example/?Signature=1', 'fine'],
  ['https://s3.cloud.example:444/?Signature=1', 'unexpected port'],
  ['http://s3.cloud.example/?Signature=1', 'not https'],
  ['https://me@s3.cloud.example/?Signature=1', 'credentials in URL'],
  ['https://s3.cloud.example.evil.example/?Signature=1', 'not an S3 host'],
  ['https://a.b.s3.cloud.example/?Signature=1', 'not an S3 host'],
  ['https://s3.cloud.example/?Signature=', 'not a presigned URL'],
  ['s3.cloud.example', 'not a URL'],
])('finds the address %s: %s', (address, finding) => {
  const check = checkUploadUrl(address);
  expect(check.ok ? 'fine' : check.reason).toBe(finding);
});

it.each([
  ['X-Amz-Signature=1&X-Amz-SignedHeaders=host', { 'Content-Type': 'a/caller' }],
  [
    'X-Amz-Signature=1&X-Amz-SignedHeaders=Content-Type;x-amz-acl',
    { 'Content-Type': 'a/file', 'X-Amz-Acl': 'public-read' },
  ],
  ['Signature=1', { 'Content-Type': 'a/caller', 'X-Amz-Acl': 'public-read' }],
])('an address with %s gets its headers', (query, headers) => {
  expect(uploadHeaders(`https://s3.x/?${query}`, 'a/file', 'a/caller')).toEqual(headers);
});

it('gives large files more time, up to two hours', () => {
  expect([0, 1, 104_857_600, 1e12].map(uploadTimeoutMs)).toEqual([
    60_000, 61_000, 1_660_000, 7_200_000,
  ]);
});
