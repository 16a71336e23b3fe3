/** The window in front, as the system tells of it. What it doesn't know is empty. */
export interface ForegroundWindow {
  /** The app's name. */
  application: string;
  /** Its program's path. */
  path: string;
  pid: number;
  title: string;
  /** A data URL; only the first report of an app has one. */
  icon: string;
  /** Some browsers tell the page's address. It is judged and never stored. */
  url?: string;
}

/** What the app says to the process that watches the windows. */
export type WatchOrder = 'tell' | 'end';
