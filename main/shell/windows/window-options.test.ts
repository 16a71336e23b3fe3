import { BrowserWindow } from 'electron';
import { expect, it, onTestFinished } from 'vitest';
import { testHost } from './testing';
import { windowOptions } from './window-options';
import { SMALL_WINDOWS } from './window-table';

it('lets a window that holds back its parent be minimised only where the taskbar has it', () => {
  const parent = new BrowserWindow();
  onTestFinished(() => parent.destroy());
  const over = { parent, modal: true };
  const canMinimize = (name: 'settings' | 'reportProblem', stand: object) => {
    const look = SMALL_WINDOWS[name];
    return windowOptions(look, { place: { x: 0, y: 0, ...look.size }, stand }, testHost)
      .minimizable;
  };
  expect([
    canMinimize('settings', over),
    canMinimize('settings', { alwaysOnTop: true }),
    canMinimize('reportProblem', over),
  ]).toEqual([false, true, true]);
});
