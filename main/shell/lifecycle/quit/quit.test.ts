import { app, BrowserWindow } from 'electron';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { capabilitiesFor } from '../../app-mode/app-mode';
import { closeActionFor } from '../main-windows';
import type { RunningApp } from '../running-app';
import { farewell } from './process-end';
import { createUserQuit } from './user-quit';

vi.mock('@main/shared/logger', () => ({ log: vi.fn() }));

describe('closing a window', () => {
  it.each([
    // primary, tabbed window is primary, open documents → Linux, others
    [false, true, true, 'hide', 'hide'],
    [true, true, false, 'quit', 'quit'],
    [true, true, true, 'minimize', 'hide'],
    [true, false, false, 'quit', 'hide'],
    [true, false, true, 'minimize', 'hide'],
  ])(
    'primary %s, tabs %s, documents %s',
    (isPrimary, tabsArePrimary, hasOpenDocuments, ...expected) => {
      const window = { isPrimary, tabsArePrimary, hasOpenDocuments };
      expect([closeActionFor(window, 'linux'), closeActionFor(window, 'win32')]).toEqual(expected);
    },
  );
});

describe('a quit that a person wants', () => {
  const mayLeavePages = vi.fn(() => Promise.resolve(true));
  const running = { capabilities: capabilitiesFor('both'), tabWindowManager: { mayLeavePages } };
  let form: BrowserWindow | null = null;
  const userQuit = createUserQuit(running as unknown as RunningApp, {
    saveTexts: () => Promise.resolve(),
    unsavedTexts: () => [],
    formWindows: () => [['the Timer', form]],
  });
  beforeEach(() => {
    vi.spyOn(app, 'quit').mockReturnValue();
    vi.spyOn(app, 'focus').mockClear().mockReturnValue();
    mayLeavePages.mockClear();
  });
  afterEach(() => {
    app.mustQuit = false;
  });

  it('asks nothing again once it is under way: no answer could call it off', async () => {
    // A restart that nobody wants is never prepared: it couldn't be taken back.
    const prepare = vi.fn();
    mayLeavePages.mockResolvedValueOnce(false);
    expect(await userQuit.request(prepare)).toBe(false);
    expect(prepare).not.toHaveBeenCalled();
    expect(await userQuit.request(prepare)).toBe(true);
    expect(prepare).toHaveBeenCalledOnce();
    await userQuit.request();
    expect(mayLeavePages).toHaveBeenCalledTimes(2);
  });

  it('ends as it was asked for last, also when that comes before the answer', async () => {
    const [former, last] = [vi.fn(), vi.fn()];
    const requests = [userQuit.request(former), userQuit.request(last)];
    expect(await Promise.all(requests)).toEqual([true, true]);
    expect(former).not.toHaveBeenCalled();
    expect(last).toHaveBeenCalledOnce();
    expect(mayLeavePages).toHaveBeenCalledOnce();
  });

  it('leaves the keyboard where somebody writes who asks twice', async () => {
    const note = new BrowserWindow();
    note.focus();
    await Promise.all([userQuit.request(), userQuit.request()]);
    expect(app.focus).not.toHaveBeenCalled();
    note.destroy();
  });

  it('goes on without a window that is closed before it could be asked about', async () => {
    form = new BrowserWindow({ show: false });
    form.destroy();
    expect(await userQuit.request()).toBe(true);
  });
});

it('promises saved data only after a clean-up that worked', () => {
  expect(farewell(true)).toContain('Your data has been saved.');
  expect(farewell(false)).not.toContain('saved');
});
