import { DEFAULT_SHORTCUT_SETTINGS } from '@common/settings/shortcuts';
import { runControl } from '@dev/desktop/controls';
import { app, globalShortcut } from 'electron';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { GlobalShortcuts } from './global-shortcuts';
import { buildQuickWindowItems } from './quick-window-items';

vi.mock('@main/shared/logger', () => ({ log: vi.fn() }));

const actions = {
  quickLogTime: vi.fn(),
  quickAddTask: vi.fn(),
  notepad: vi.fn(),
  showTimerWindow: vi.fn(),
};
let shortcuts: GlobalShortcuts;

beforeEach(() => {
  shortcuts = new GlobalShortcuts(actions);
});
afterEach(() => {
  globalShortcut.unregisterAll();
  vi.restoreAllMocks();
});

it('tells which shortcuts work', async () => {
  await runControl('shortcuts.holdByOther', [['CommandOrControl+Alt+T']]);
  const settings = { ...DEFAULT_SHORTCUT_SETTINGS, quickLogTimeShortcut: 'Ctrl+Nonsense' };
  expect(shortcuts.register(settings, { timerWindow: false })).toEqual({
    quickLogTime: 'failed',
    quickAddTask: 'failed',
    notepad: 'registered',
    showTimerWindow: 'off',
  });
  await runControl('shortcuts.holdByOther', [[]]);
  expect(shortcuts.registered).toEqual({ notepad: 'CommandOrControl+Alt+N' });
  await runControl('shortcuts.press', ['CommandOrControl+Alt+N']);
  expect(actions.notepad).toHaveBeenCalledOnce();
});

it('gives up former keys before it takes new ones', async () => {
  const { notepadShortcut, quickAddTaskShortcut } = DEFAULT_SHORTCUT_SETTINGS;
  const swapped = { notepadShortcut: quickAddTaskShortcut, quickAddTaskShortcut: notepadShortcut };
  shortcuts.register(DEFAULT_SHORTCUT_SETTINGS, { timerWindow: true });
  const settings = { ...DEFAULT_SHORTCUT_SETTINGS, ...swapped, quickLogTimeShortcutEnabled: false };
  expect(shortcuts.register(settings, { timerWindow: true })).toEqual({
    quickLogTime: 'off',
    quickAddTask: 'registered',
    notepad: 'registered',
    showTimerWindow: 'registered',
  });
  expect(await runControl('shortcuts.read', [])).toHaveLength(3);
});

it('leaves the keys to people who write letters with them', () => {
  vi.spyOn(process, 'platform', 'get').mockReturnValue('win32');
  vi.spyOn(app, 'getPreferredSystemLanguages').mockReturnValue(['en-GB', 'pl-PL']);
  expect(shortcuts.register(DEFAULT_SHORTCUT_SETTINGS, { timerWindow: true })).toEqual({
    quickLogTime: 'written',
    quickAddTask: 'registered',
    notepad: 'written',
    showTimerWindow: 'written',
  });
  const noOpeners = {} as Parameters<typeof buildQuickWindowItems>[1];
  const items = buildQuickWindowItems(DEFAULT_SHORTCUT_SETTINGS, noOpeners);
  expect(items.map(({ label, accelerator }) => [label, accelerator])).toEqual([
    ['Quick Log Time', undefined],
    ['Quick Add Task', 'CommandOrControl+Alt+T'],
    ['Notepad', undefined],
  ]);
});
