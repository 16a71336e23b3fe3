import type { DocumentEditorRow, DocumentEditorState } from '@common/document-editor/records';
import type { BrowserWindow } from 'electron';
import { expect, it } from 'vitest';
import { createStateBroadcast, progressOf } from './state-broadcast';

const entry = (status: string, progress: number | null = null): DocumentEditorRow =>
  ({ status, progress }) as DocumentEditorRow;

it.each([
  ['nothing moves', [entry('synced'), entry('changed')], -1],
  ['nobody knows how much is left', [entry('uploading')], 2],
  [
    'some know',
    [entry('uploading', 0.25), entry('downloading', 0.75), entry('uploading'), entry('error', 1)],
    0.5,
  ],
])('counts the progress when %s', (_name, entries, expected) => {
  expect(progressOf(entries)).toBe(expected);
});

it('shows the progress on one window, its own while that can be seen', () => {
  const createWindow = () => ({
    progress: -1,
    isShown: true,
    isVisible(): boolean {
      return this.isShown;
    },
    isDestroyed: () => false,
    setProgressBar(progress: number): void {
      this.progress = progress;
    },
  });
  const [own, primary] = [createWindow(), createWindow()];
  // All that the broadcast uses of a window.
  const asWindow = (window: object) => window as BrowserWindow;
  const broadcast = createStateBroadcast({
    documentEditor: { window: asWindow(own), send: () => undefined },
    settingsWindow: () => null,
    primaryWindow: () => asWindow(primary),
    updateToast: () => undefined,
  });
  const shown = [true, false, true].map((isShown) => {
    own.isShown = isShown;
    broadcast({ entries: [entry('uploading', 0.5)] } as DocumentEditorState);
    return [own.progress, primary.progress];
  });
  expect(shown).toEqual([
    [0.5, -1],
    [-1, 0.5],
    [0.5, -1],
  ]);
});
