import type { DocumentEditorRow } from '@common/document-editor/records';
import { editedFile } from '@shared/testing/document-editor';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { conflictText, displayName, statusText } from './entry-texts';
import { lockedWhen } from './when-texts';

const now = new Date(2026, 4, 12, 9).getTime();
const SECOND = 1000;
const HOUR = 3600 * SECOND;
const ago = (age: number) => new Date(now - age).toISOString();

beforeAll(() => void vi.useFakeTimers({ now }));
afterAll(() => void vi.useRealTimers());

it.each<[Partial<DocumentEditorRow>, string]>([
  [{ status: 'downloading' }, 'Downloading…'],
  [{ status: 'uploading', progress: 0.426 }, 'Uploading… 43%'],
  [{ lastUploadedAt: 'once' }, 'Up to date'],
  [{ lastUploadedAt: ago(-SECOND) }, 'Uploaded just now'],
  [{ lastUploadedAt: ago(61 * SECOND) }, 'Uploaded 1 minute ago'],
  [{ lastUploadedAt: ago(2 * HOUR) }, 'Uploaded 2 hours ago'],
  [{ lastUploadedAt: ago(30 * HOUR) }, 'Uploaded on May 11'],
  [{ lastUploadedAt: ago(0), closedInItsApp: true }, 'Closed in its app. Click Done to finish.'],
  [{ status: 'changed' }, 'Changes not uploaded'],
  [{ status: 'changed', uploadDueAt: now - SECOND }, 'Saved. Uploads in under a minute.'],
  [{ status: 'changed', uploadDueAt: now + 90 * SECOND }, 'Saved. Uploads in about 2 minutes.'],
  [{ status: 'error' }, 'Something went wrong'],
  [
    { status: 'error', error: { message: 'Offline.', retryable: true }, uploadDueAt: now + 6e4 },
    'Offline. Trying again in about a minute.',
  ],
])('says of %o: %s', (more, text) => {
  expect(statusText(editedFile(more), now)).toBe(text);
});

it('adds the extension that a name lacks', () => {
  const names = [
    { name: 'REPORT.DOCX', extension: 'docx' },
    { name: 'Report', extension: 'docx' },
    { name: 'Report', extension: '' },
  ];
  expect(names.map(displayName)).toEqual(['REPORT.DOCX', 'Report.docx', 'Report']);
});

it('tells of a conflict what is known', () => {
  const conflict = { latestVersion: 5, uploadedByName: 'Priya' };
  const texts = [{ conflict }, { latestVersion: null }].map((more) =>
    conflictText(editedFile(more)),
  );
  expect(texts).toEqual([
    'Priya uploaded version 5 while you were editing.',
    'Someone uploaded a newer version while you were editing.',
  ]);
});

it.each([
  [new Date(2026, 4, 12, 8, 1), '59 minutes ago'],
  [new Date(2026, 4, 12, 0, 5), 'today at 12:05 AM'],
  [new Date(2026, 4, 11, 23, 50), 'yesterday at 11:50 PM'],
  [new Date(2026, 4, 10, 23, 50), 'May 10'],
  [new Date(2025, 4, 12), 'May 12, 2025'],
])('says when a file was locked: %s', (lockedAt, text) => {
  expect(lockedWhen(lockedAt.toISOString(), now)).toBe(text);
});
