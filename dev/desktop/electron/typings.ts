import type * as desktop from './index';

/*
 * Holds this module to Electron's own typings, in the compiler alone: where a member that both
 * have differs, its name appears in an error here.
 */

/** What events are called and how they are heard is the emitters' matter. */
type EmitterMember = keyof NodeJS.EventEmitter;

/** Members that hand out one of our objects where Electron's type names one of its own. */
type Linked =
  | 'session'
  | 'opener'
  | 'mainFrame'
  | 'frames'
  | 'framesInSubtree'
  | 'parent'
  | 'top'
  | 'navigationHistory'
  | 'contentView'
  | 'children'
  | 'addChildView'
  | 'removeChildView'
  | 'getParentWindow'
  | 'getChildWindows'
  | 'setParentWindow'
  | 'fromPartition'
  | 'defaultSession'
  | 'webRequest'
  | 'cookies';

type Different<Ours, Theirs> = {
  [
    Name in Exclude<keyof Ours & keyof Theirs, EmitterMember | Linked>
  ]: Ours[Name] extends Theirs[Name] ? never : Name;
}[Exclude<keyof Ours & keyof Theirs, EmitterMember | Linked>];

type Instance<Name extends 'BrowserWindow' | 'WebContentsView' | 'View' | 'Session'> = InstanceType<
  (typeof desktop)[Name]
>;

/** Each list must be empty. */
interface Differences {
  app: Different<typeof desktop.app, Electron.App>;
  autoUpdater: Different<typeof desktop.autoUpdater, Electron.AutoUpdater>;
  browserWindow: Different<Instance<'BrowserWindow'>, Electron.BrowserWindow>;
  webContents: Different<InstanceType<typeof desktop.webContents>, Electron.WebContents>;
  view: Different<Instance<'View'>, Electron.View>;
  webContentsView: Different<Instance<'WebContentsView'>, Electron.WebContentsView>;
  session: Different<Instance<'Session'>, Electron.Session>;
  cookies: Different<Instance<'Session'>['cookies'], Electron.Cookies>;
  ipcMain: Different<typeof desktop.ipcMain, Electron.IpcMain>;
  frame: Different<InstanceType<typeof desktop.webContents>['mainFrame'], Electron.WebFrameMain>;
  navigationHistory: Different<
    InstanceType<typeof desktop.webContents>['navigationHistory'],
    Electron.NavigationHistory
  >;
  request: Different<ReturnType<typeof desktop.net.request>, Electron.ClientRequest>;
  utilityProcess: Different<
    ReturnType<typeof desktop.utilityProcess.fork>,
    Electron.UtilityProcess
  >;
}

export const differences: {
  [Name in keyof Differences]: [Differences[Name]] extends [never] ? true : Differences[Name];
} = {
  app: true,
  autoUpdater: true,
  browserWindow: true,
  webContents: true,
  view: true,
  webContentsView: true,
  session: true,
  cookies: true,
  ipcMain: true,
  frame: true,
  navigationHistory: true,
  request: true,
  utilityProcess: true,
};
