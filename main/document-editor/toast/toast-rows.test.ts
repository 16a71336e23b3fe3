import type { DocumentEditorRow } from '@common/document-editor/records';
import { beforeEach, expect, it } from 'vitest';
import { ToastRows } from './toast-rows';

const options = { isEnabled: true, isFocused: false };
let rows: ToastRows;

beforeEach(() => {
  Object.assign(options, { isEnabled: true, isFocused: false });
  rows = new ToastRows({
    isEnabled: () => options.isEnabled,
    isDocumentEditorFocused: () => options.isFocused,
  });
});

type Part = Partial<DocumentEditorRow>;

const entry = (part: Part): DocumentEditorRow =>
  ({
    id: 'a',
    name: 'Plan.odt',
    status: 'synced',
    progress: null,
    version: 3,
    lastUploadedAt: null,
    uploadDueAt: null,
    uploadWaitFrom: null,
    ...part,
  }) as DocumentEditorRow;

const waiting = { status: 'changed', uploadDueAt: 9000, uploadWaitFrom: 4000 } as const;
const uploaded = (at: string, part: Part = {}) => ({ lastUploadedAt: at, ...part });

/** The rows after these states of one file, as "kind phase". */
function after(...parts: Part[]): string[] {
  for (const part of parts) rows.follow({ entries: [entry(part)] });
  return rows.toMessage().rows.map(({ kind, phase }) => `${kind} ${phase}`);
}

it.each<[string, string[], Part[]]>([
  ['a download', ['download downloading'], [{ status: 'downloading' }]],
  ['a finished download', ['download done'], [{ status: 'downloading' }, {}]],
  ['a failed download', [], [{ status: 'downloading' }, { status: 'error' }]],
  ['a download that left its conflict', [], [{ status: 'downloading' }, { status: 'conflict' }]],
  ['a save that waits', ['upload waiting'], [waiting]],
  ['a save that no longer waits', [], [waiting, { status: 'changed' }]],
  ['an upload', ['upload uploading'], [waiting, { status: 'uploading' }]],
  ['a finished upload', ['upload done'], [{ status: 'uploading' }, uploaded('10:00')]],
  ['a failed upload', [], [{ status: 'uploading' }, { status: 'error' }]],
  ['an upload between two states', ['upload done'], [{}, uploaded('10:00')]],
  [
    'an upload whose version was there when it was first seen',
    ['upload done'],
    [{}, uploaded('10:00', { status: 'uploading' }), uploaded('10:00')],
  ],
  ['an upload of an earlier run', [], [uploaded('10:00'), uploaded('10:00')]],
  [
    'a save right after an upload',
    ['upload done'],
    [{ status: 'uploading' }, uploaded('10:00', waiting), uploaded('10:00', waiting)],
  ],
  [
    'the next upload',
    ['upload uploading'],
    [{ status: 'uploading' }, uploaded('10:00'), uploaded('10:00', { status: 'uploading' })],
  ],
])('shows %s as %j', (_name, expected, states) => {
  expect(after(...states)).toEqual(expected);
});

it('tells whether there is something new to draw', () => {
  const uploading = { status: 'uploading', progress: 0.5 } as const;
  const draws = [waiting, waiting, uploading, uploading, { ...uploading, progress: 0.6 }].map(
    (part) => rows.follow({ entries: [entry(part)] }),
  );
  expect(draws).toEqual([true, false, true, false, true]);
});

it('begins no row that its window shows already, and ends those that it has', () => {
  expect(after({ status: 'uploading' })).toHaveLength(1);
  options.isFocused = true;
  expect(after(uploaded('10:00'))).toEqual(['upload done']);
  rows.clear();
  expect(after({ status: 'uploading' }, { status: 'downloading' })).toEqual([]);
  rows.follow({ openings: [{ id: 'x', startedAt: 0 }] });
  expect(rows.toMessage().rows).toMatchObject([{ id: 'find:x', kind: 'find', phase: 'working' }]);
});

it('says of an upload whether it announces it', () => {
  expect(rows.willAnnounce('a')).toBe(true);
  options.isEnabled = false;
  expect(after({ status: 'uploading' })).toEqual([]);
  expect(rows.willAnnounce('a')).toBe(false);
  expect(after({ status: 'downloading' })).toEqual(['download downloading']);

  rows.clear();
  options.isEnabled = true;
  after(waiting);
  options.isEnabled = false;
  expect(rows.willAnnounce('a')).toBe(true);
});

it('keeps a closed row away until the work on its file has ended', () => {
  after(waiting);
  rows.dismiss('a');
  expect(rows.willAnnounce('a')).toBe(false);
  expect(after(waiting, { status: 'uploading' }, uploaded('10:00'))).toEqual([]);
  expect(after(uploaded('10:00', waiting))).toEqual(['upload waiting']);
});

it('shows three rows, and counts the others', () => {
  const entries = ['a', 'b', 'c', 'd'].map((id) => entry({ id, status: 'uploading' }));
  rows.follow({ entries });
  expect(rows.toMessage()).toMatchObject({
    rows: [{ id: 'a' }, { id: 'b' }, { id: 'c' }],
    more: 1,
  });
  rows.dismiss('gone');
  expect(rows.isEmpty).toBe(true);
});
