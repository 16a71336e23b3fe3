/** What we use of it. Told here, since the package is missing where it could not be built. */
declare module '@paymoapp/active-window' {
  export interface WindowInfo {
    title: string;
    application: string;
    path: string;
    pid: number;
    icon: string;
  }

  export const ActiveWindow: {
    /** On macOS the events of windows need a run loop, which only Electron's main process has. */
    initialize(options: { osxRunLoop: 'all' }): void;
    /** Throws while no window is in front. */
    getActiveWindow(): WindowInfo;
    subscribe(listener: (window: WindowInfo | null) => void): number;
    requestPermissions(): boolean;
  };
}
