import { BrowserWindow } from 'electron';
import { expect, it, vi } from 'vitest';
import { followSessionEnd, writeAtSessionEnd } from './session-end';

vi.mock('./logger', () => ({ log: vi.fn(), flushSync: vi.fn() }));

it('has everybody write once when the session ends, whoever fails', () => {
  followSessionEnd();
  const notes = vi.fn();
  writeAtSessionEnd('timers', () => {
    throw new Error('disk full');
  });
  writeAtSessionEnd('notes', notes);
  const windows = [new BrowserWindow({ show: false }), new BrowserWindow({ show: false })];
  for (const window of windows) window.emit('session-end', {});
  expect(notes).toHaveBeenCalledOnce();
  for (const window of windows) window.destroy();
});
