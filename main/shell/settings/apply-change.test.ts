import type { SettingsRecord } from '@common/settings/records';
import { localPageAddress } from '@main/shared/windows/local-page';
import { webContents, type WebContents } from 'electron';
import { EventEmitter } from 'node:events';
import { expect, it, vi } from 'vitest';
import type { IpcContext } from '../contexts';
import { followSettingsChange } from './apply-change';
import { PendingEdits } from './pending-edits';

vi.mock('@main/shared/logger', () => ({ log: vi.fn() }));

/** A page that notes what it is sent. */
class Page extends EventEmitter {
  readonly sent: unknown[][] = [];
  constructor(readonly getURL = () => localPageAddress('settings-window')) {
    super();
  }
  isDestroyed = () => false;
  send = (...message: unknown[]) => void this.sent.push(message);
}

const asPage = (page: Page) => page as unknown as WebContents;

/** Its switch takes a turn of the event loop, as the real one takes longer. */
class TimeAssistant {
  config = { retentionDays: 30 };
  isRunning = false;
  readonly switched: boolean[] = [];
  cleanupOldData = vi.fn(() => Promise.resolve());
  getStatus = () => ({ isRunning: this.isRunning });
  updateSettings(settings: SettingsRecord) {
    this.config = { retentionDays: settings.timeAssistantRetentionDays ?? 0 };
  }
  start = () => this.#turn(true);
  stop = () => this.#turn(false);
  async #turn(on: boolean) {
    await new Promise(setImmediate);
    this.isRunning = on;
    this.switched.push(on);
  }
}

function appWith(stored: Partial<SettingsRecord>) {
  const settings = { _id: 's', ...stored };
  const pages = {
    timer: new Page(),
    settings: new Page(),
    service: new Page(() => 'https://acme.lumivane.example/'),
  };
  vi.spyOn(webContents, 'getAllWebContents').mockReturnValue(Object.values(pages).map(asPage));
  const timeAssistant = new TimeAssistant();
  const registerGlobalShortcuts = vi.fn(() => ({ notepad: 'failed' }));
  const context = {
    dataManager: {
      loadSettings: async () => ({ ...settings }),
      saveSettings: async (patch: object) => Object.assign(settings, patch),
    },
    capabilities: { timeAssistant: true },
    settingsWindow: { webContents: pages.settings },
    timeAssistantService: timeAssistant,
    registerGlobalShortcuts,
    applyDockMenu: vi.fn(),
    // What a change of settings uses of the context.
  } as unknown as IpcContext;
  const save = (patch: object, sender?: Page) => {
    Object.assign(settings, patch);
    return followSettingsChange(context, Object.keys(patch), sender && asPage(sender));
  };
  return { context, settings, pages, save, timeAssistant, registerGlobalShortcuts };
}

it('tells every other page of the app, and the one that changed the shortcuts how they fared', async () => {
  const { pages, save, registerGlobalShortcuts } = appWith({ quickLogTimeShortcut: '' });
  await save({ notepadShortcut: 'Ctrl+N' }, pages.settings);
  const update = ['settings-updated', { changedKeys: ['notepadShortcut'] }];
  expect(pages.timer.sent).toEqual([update]);
  expect(pages.service.sent).toEqual([]);
  expect(pages.settings.sent).toEqual([['shortcut-status', { notepad: 'failed' }]]);
  expect(registerGlobalShortcuts).toHaveBeenCalledWith(
    expect.objectContaining({
      notepadShortcut: 'Ctrl+N',
      notepadShortcutEnabled: true,
      // Cleared by the user, against never set.
      quickLogTimeShortcut: '',
      quickAddTaskShortcut: 'CommandOrControl+Alt+T',
    }),
  );
});

it.each([
  { before: 30, after: 7, cleans: true },
  { before: 7, after: 30, cleans: false },
  { before: 0, after: 30, cleans: true },
  { before: 30, after: 0, cleans: false },
])('kept for $after instead of $before days: cleans up $cleans', async (days) => {
  const { save, timeAssistant } = appWith({});
  timeAssistant.config.retentionDays = days.before;
  await save({ timeAssistantRetentionDays: days.after });
  expect(timeAssistant.cleanupOldData).toHaveBeenCalledTimes(days.cleans ? 1 : 0);
});

it('records again after a quick off and on', async () => {
  const { save, timeAssistant } = appWith({});
  timeAssistant.isRunning = true;
  await save({ timeAssistantEnabled: false });
  await save({ timeAssistantEnabled: true });
  await vi.waitFor(() => expect(timeAssistant.switched).toEqual([false, true]));
});

it('stops a recording that is only about to begin', async () => {
  const { save, timeAssistant } = appWith({});
  void timeAssistant.start();
  await save({ timeAssistantEnabled: false });
  await vi.waitFor(() => expect(timeAssistant.switched).toEqual([true, false]));
});

it('saves the newest edits of a Settings page that ended before it could', async () => {
  const { context, settings, pages } = appWith({ volume: 1 });
  const pendingEdits = new PendingEdits(context);
  const page = new Page();
  pendingEdits.remember(asPage(page), { volume: 0.2 });
  pendingEdits.remember(asPage(page), { volume: 0.5 });
  page.emit('destroyed');
  await vi.waitFor(() => expect(pages.timer.sent).toHaveLength(1));
  expect(settings.volume).toBe(0.5);
});
