import { provideControl } from '../../controls';

declare module '../../controls' {
  interface Controls {
    /** Quits as the system's own command does. */
    quit: () => void;
  }
}

/** What menus need of the windows. The core hands it in; without a core there is no window. */
export interface WindowHost {
  focusedWindow(): Electron.BrowserWindow | undefined;
  focusedPage(): Electron.WebContents | undefined;
  allWindows(): Electron.BrowserWindow[];
  quit(): void;
}

let connected: WindowHost = {
  focusedWindow: () => undefined,
  focusedPage: () => undefined,
  allWindows: () => [],
  quit: () => undefined,
};

export function connectWindows(host: WindowHost): void {
  connected = host;
}

export function windowHost(): WindowHost {
  return connected;
}

provideControl('quit', () => connected.quit());
