import type { PageSettings, SettingsPatch, SettingsRecord } from '@common/settings/records';
import { screen, type BrowserWindow } from 'electron';
import { isDeepStrictEqual } from 'node:util';
import { log } from '../logger';
import { resolvePlacement, type Placement } from './placement';

const SAVE_DELAY_MS = 500;

/** The settings that hold a window's placement. */
export const PLACEMENT_KEYS = {
  tabWindow: {
    bounds: 'webViewWindowBounds',
    isMaximized: 'webViewWindowMaximized',
    display: 'webViewWindowDisplay',
  },
  timerWindow: { bounds: 'windowBounds', isMaximized: 'windowMaximized', display: 'windowDisplay' },
} as const;

interface SettingsStore {
  loadSettings(): Promise<SettingsRecord | null>;
  saveSettings(patch: SettingsPatch & { _id?: string }): Promise<unknown>;
}

type PlacementKeys = (typeof PLACEMENT_KEYS)[keyof typeof PLACEMENT_KEYS];

/** Where the window was left; null when it never was, or its bounds make no sense. */
export function savedPlacement(
  settings: Partial<PageSettings>,
  keys: PlacementKeys,
): (Placement & { isMaximized: boolean }) | null {
  const placement = resolvePlacement({
    bounds: settings[keys.bounds],
    displayId: settings[keys.display],
  });
  return placement && { ...placement, isMaximized: settings[keys.isMaximized] === true };
}

/** Saves where the window stands whenever it was moved or resized. Answers how to save it at once. */
export function keepPlacement(
  window: BrowserWindow,
  keys: PlacementKeys,
  settingsStore: SettingsStore,
): () => Promise<void> {
  let timer: NodeJS.Timeout | undefined;
  /** Not saved yet. */
  let latest: SettingsPatch | null = null;

  const placementNow = (): SettingsPatch => ({
    [keys.bounds]: window.getNormalBounds(),
    [keys.isMaximized]: window.isMaximized(),
    [keys.display]: screen.getDisplayMatching(window.getBounds()).id,
  });

  async function save(): Promise<void> {
    if (!window.isDestroyed()) await write(placementNow());
  }

  async function write(placement: SettingsPatch): Promise<void> {
    clearTimeout(timer);
    latest = null;
    try {
      const settings = await settingsStore.loadSettings();
      // A window that opens where it stood says so as well, at a time when a write would hold up
      // its page: writes wait until the whole database is read.
      if (!settings || isDeepStrictEqual({ ...settings, ...placement }, settings)) return;
      await settingsStore.saveSettings({ _id: settings._id, ...placement });
    } catch (error) {
      // The window opens where it stood before.
      log('ERROR', 'WindowPlacement', 'Error saving window state', { error: String(error) });
    }
  }

  const saveSoon = (): void => {
    clearTimeout(timer);
    latest = placementNow();
    timer = setTimeout(() => void save(), SAVE_DELAY_MS);
  };
  const saveNow = (): void => void save();

  window.on('maximize', saveNow);
  window.on('unmaximize', saveNow);
  if (process.platform === 'linux') {
    // Linux doesn't say when a move is over.
    window.on('move', saveSoon);
    window.on('resize', saveSoon);
  } else {
    window.on('moved', saveSoon);
    window.on('resized', saveSoon);
  }
  // A quit may take the window away right after it was moved.
  window.on('closed', () => latest && void write(latest));
  return save;
}
