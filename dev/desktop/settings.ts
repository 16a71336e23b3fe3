import { version } from '../../package.json';
import type { DisplaySetting } from './electron/system/screen';

/** What can be set for one run of the app on this desktop. Travels to the run as one JSON text. */
export interface DesktopSettings {
  platform: 'linux' | 'darwin' | 'win32';
  isPackaged: boolean;
  version: string;
  locale: string;
  /** Folder that stands for the user's home: "appData", "downloads", "documents" lie below it. */
  home: string;
  /** Port of the local site that the service's host names lead to, and its certificate's key hash. */
  site?: {
    port: number;
    keyHash: string;
    hosts: string[];
    /** Where the person's own browser reaches these hosts. */
    loopbackPort?: number;
  };
  /** Port for the driver and the view; 0 takes a free one. */
  controlPort: number;
  headless: boolean;
  /** Pixels of the screen for one of a page's, so that text is crisp on a dense screen. */
  scaleFactor: number;
  /** The screen at the start; a usual one unless given. */
  display?: DisplaySetting;
  /** The windows belong to Wayland, which keeps their places to itself. */
  wayland?: boolean;
  /**
   * Whose windows the app sees in front: those of the machine's own screen, or those that the control
   * "foreground.show" names. Where there is no screen only these.
   */
  foreground: 'system' | 'played';
  /** The app's lock is held by another launch. */
  anotherInstanceRuns?: boolean;
  /** Whether `app.relaunch` starts the app again, or only notes the arguments. */
  relaunches?: 'start' | 'record';
}

export const SETTINGS_VARIABLE = 'LUMIVANE_DESKTOP_SETTINGS';

export const defaultSettings: DesktopSettings = {
  platform: 'linux',
  isPackaged: false,
  version,
  locale: 'en-US',
  home: '.local/home',
  controlPort: 0,
  headless: true,
  scaleFactor: 1,
  foreground: 'system',
};

export function readSettings(environment: NodeJS.ProcessEnv): DesktopSettings {
  const text = environment[SETTINGS_VARIABLE];
  return text
    ? { ...defaultSettings, ...(JSON.parse(text) as Partial<DesktopSettings>) }
    : defaultSettings;
}
