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
    /** Whether windows are played at all, and the one in front. */
    'foreground.read': () => { isPlayed: boolean; window: PlayedWindow | null };
  }
}

type Observer = (window: PlayedWindow | null) => void;

let current: PlayedWindow | null = null;
const observers = new Set<Observer>();

export function playsForeground(): boolean {
  const hasScreen = process.platform !== 'linux' || Boolean(process.env['DISPLAY']);
  return readSettings(process.env).foreground === 'played' || !hasScreen;
}

/** Calls with the window in front now, and with each that follows, until it is let go. */
export function followForeground(observer: Observer): () => void {
  observers.add(observer);
  observer(current);
  return () => observers.delete(observer);
}

provideControl('foreground.show', (window) => {
  current = window && { application: '', title: '', path: '', pid: 0, icon: '', ...window };
  for (const observer of observers) observer(current);
});

provideControl('foreground.read', () => ({ isPlayed: playsForeground(), window: current }));
