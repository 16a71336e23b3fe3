/** Lies beside the built module, which the system may also start without our environment. */
export interface RunFile {
  /** Stands in for the folder in which the system keeps the data of apps. */
  appData: string;
  userData: string;
  /** Where the command that started the app listens. */
  port: number;
  token: string;
  /** Where the person's own browser reaches the site. */
  loopbackPort: number;
}

export const RUN_FILE = 'electron-run.json';

/** Each message is one line of JSON. */
export type FromApp =
  | { type: 'started'; token: string; pid: number }
  /** Its first window can be seen, or could be. */
  | { type: 'drawn' }
  | { type: 'relaunches' };
export type ToApp = { type: 'quit' } | { type: 'link'; link: string };
