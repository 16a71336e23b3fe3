import type { DesktopSettings } from '../settings';

export interface LaunchOptions extends Partial<Omit<DesktopSettings, 'home'>> {
  /** Kept after the run. Without one, the run gets a fresh home that goes with it. */
  home?: string;
  /** Arguments of the app, as in a launch by the system. */
  args?: string[];
  environment?: Record<string, string>;
  /** Built app and runner; the checkout's `dist` unless given. */
  appFolder?: string;
  runnerFile?: string;
}
