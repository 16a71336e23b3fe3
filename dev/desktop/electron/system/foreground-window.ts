import { provideControl } from '../../controls';
import { readSettings } from '../../settings';

/** A window of some other program, as the package `@paymoapp/active-window` tells of it. */
export interface PlayedWindow {
  application: string;
  title: string;
  path: string;
  pid: number;
  icon: string;
}

declare module '../../controls' {
  interface Controls {
    /** Brings a window of another program to the front, or none; what isn't said is empty. */
    'foreground.show': (window: Partial<PlayedWindow> | null) => void;
    /**
     * Whether windows are played at all, the one in front, and whether every process that watches
     * windows has looked at it.
     */
    'foreground.read': () => { isPlayed: boolean; window: PlayedWindow | null; isSeen: boolean };
  }
}

/** A process that can ask what is in front. */
export interface ForegroundWatcher {
  tell(window: PlayedWindow | null): void;
  /** How many windows it was told, and how many of them it knew when it last looked. */
  told: number;
  seen: number;
}

let current: PlayedWindow | null = null;
const watchers = new Set<ForegroundWatcher>();

export function playsForeground(): boolean {
  const hasScreen = process.platform !== 'linux' || Boolean(process.env['DISPLAY']);
  return readSettings(process.env).foreground === 'played' || !hasScreen;
}

function tellCurrent(watcher: ForegroundWatcher): void {
  watcher.told += 1;
  watcher.tell(current);
}

/** Tells the window in front now, and each that follows, until the watcher is let go. */
export function followForeground(watcher: ForegroundWatcher): () => void {
  watchers.add(watcher);
  tellCurrent(watcher);
  return () => watchers.delete(watcher);
}

provideControl('foreground.show', (window) => {
  current = window && { application: '', title: '', path: '', pid: 0, icon: '', ...window };
  for (const watcher of watchers) tellCurrent(watcher);
});

provideControl('foreground.read', () => ({
  isPlayed: playsForeground(),
  window: current,
  isSeen: [...watchers].every(({ told, seen }) => seen === told),
}));
