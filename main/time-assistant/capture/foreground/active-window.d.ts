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
    /** On macOS it needs a run loop, which of Electron's processes only the main one has. */
    initialize(options: { osxRunLoop: 'get' }): void;
    /** Throws while no window is in front. */
    getActiveWindow(): WindowInfo;
    requestPermissions(): boolean;
  };
}
