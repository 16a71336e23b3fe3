import { provideControl } from '../../controls';
import { BrowserWindow } from './windows/browser-window';
import { runningDownloads } from './sessions/downloads';
import { engineEndpoint } from './engine';
import { dispatchInput } from './input';
import type { DesktopInput } from './input';
import { pageById } from './pages/page-registry';
import type { WebContents } from './pages/web-contents';
import { focusWindow, stackedWindows } from './windows/window-stack';

export type Rectangle = { x: number; y: number; width: number; height: number };

export type ViewSnapshot = {
  webContentsId: number;
  targetId: string | null;
  /** Inside the window. Later views lie above earlier ones, all of them above the window's page. */
  bounds: Rectangle;
  visible: boolean;
  url: string;
  requestedUrl: string;
  title: string;
  isLoading: boolean;
};

export type WindowSnapshot = {
  id: number;
  webContentsId: number;
  /** DevTools target of the window's own page; null until it exists. */
  targetId: string | null;
  url: string;
  /** Differs from `url` where a redirect led the page on. */
  requestedUrl: string;
  title: string;
  isLoading: boolean;
  bounds: Rectangle;
  visible: boolean;
  focused: boolean;
  /** The page in it that has the keyboard while the window has it. */
  keyboardPageId: number;
  maximized: boolean;
  minimized: boolean;
  fullScreen: boolean;
  alwaysOnTop: boolean;
  skipTaskbar: boolean;
  parentId: number | null;
  modal: boolean;
  frame: boolean;
  transparent: boolean;
  backgroundColor: string;
  progress: number;
  flashing: boolean;
  overlay: string;
  views: ViewSnapshot[];
};

/** What a person does with a window's frame, as against what the app's code does. */
export type WindowGesture =
  | 'maximize'
  | 'unmaximize'
  | 'minimize'
  | 'restore'
  | 'focus'
  | 'blur'
  | 'close'
  | 'enterFullScreen'
  | 'leaveFullScreen';

declare module '../../controls' {
  interface Controls {
    /** Every window, the lowest first. */
    listWindows(): WindowSnapshot[];
    gestureWindow(windowId: number, gesture: WindowGesture): void;
    /** Drags the window to a place, then lets go. */
    moveWindow(windowId: number, x: number, y: number): void;
    /** Drags the window's edge, then lets go. */
    resizeWindow(windowId: number, width: number, height: number): void;
    /** Another app comes to the front. */
    focusOtherApp(): void;
    input(windowId: number | null, input: DesktopInput): Promise<void>;
    crashPage(webContentsId: number): Promise<void>;
    hangPage(webContentsId: number): Promise<void>;
    recoverPage(webContentsId: number): Promise<void>;
    /** Breaks the connection of every running download, for good or until it is resumed. */
    interruptDownloads(canResume: boolean): void;
    /** Where a DevTools client (playwright-core's connectOverCDP) attaches. */
    engineEndpoint(): Promise<string>;
  }
}

function windowOf(id: number): BrowserWindow {
  const window = BrowserWindow.fromId(id);
  if (!window) throw new Error(`No window has the id ${id}`);
  return window;
}

function pageOf(id: number): WebContents {
  const page = pageById(id);
  if (!page) throw new Error(`No page has the id ${id}`);
  return page;
}

function snapshotOf(window: BrowserWindow): WindowSnapshot {
  return {
    id: window.id,
    webContentsId: window.page.id,
    targetId: window.page.targetId,
    url: window.page.address,
    requestedUrl: window.page.requestedUrl,
    isLoading: window.page.isLoading(),
    bounds: window.place,
    visible: window.isVisible(),
    focused: window.isFocused(),
    keyboardPageId: window.focusedPage.id,
    maximized: window.isMaximized(),
    minimized: window.isMinimized(),
    fullScreen: window.isFullScreen(),
    alwaysOnTop: window.isAlwaysOnTop(),
    parentId: window.getParentWindow()?.id ?? null,
    modal: window.isModal(),
    ...window.dress,
    views: window
      .embeddedViews()
      .filter(({ page }) => !page.isDestroyed())
      .map((view) => ({
        webContentsId: view.page.id,
        targetId: view.page.targetId,
        bounds: view.placeInWindow(),
        visible: view.isShown,
        url: view.page.address,
        requestedUrl: view.page.requestedUrl,
        title: view.page.getTitle(),
        isLoading: view.page.isLoading(),
      })),
  };
}

const gestures: Record<WindowGesture, (window: BrowserWindow) => void> = {
  maximize: (window) => window.maximize(),
  unmaximize: (window) => window.unmaximize(),
  minimize: (window) => window.minimize(),
  restore: (window) => window.restore(),
  focus: (window) => window.focus(),
  blur: (window) => window.blur(),
  close: (window) => window.close(),
  enterFullScreen: (window) => window.setFullScreen(true),
  leaveFullScreen: (window) => window.setFullScreen(false),
};

provideControl('listWindows', () => stackedWindows().map(snapshotOf));
provideControl('gestureWindow', (id, gesture) => gestures[gesture](windowOf(id)));

// Linux has no event for the end of a drag, and macOS tells of each move as it happens.
provideControl('moveWindow', (id, x, y) => {
  const window = windowOf(id);
  window.moveByHand(x, y);
  if (process.platform === 'win32') window.emit('moved');
});
provideControl('resizeWindow', (id, width, height) => {
  const window = windowOf(id);
  if (!window.isResizable()) return;
  window.setSize(width, height);
  if (process.platform !== 'linux') window.emit('resized');
});

provideControl('focusOtherApp', () => focusWindow(null));
provideControl('input', dispatchInput);
provideControl('crashPage', async (id) => pageOf(id).forcefullyCrashRenderer());
provideControl('hangPage', async (id) => {
  const page = pageOf(id);
  // It answers with an error when it is freed.
  page.channel.send('Runtime.evaluate', { expression: 'for (;;);' }).catch(() => undefined);
  page.responsiveness.set(true);
});
provideControl('recoverPage', async (id) => {
  const page = pageOf(id);
  if (page.isCrashed()) return page.reload();
  // The page may only now begin to hang, so it is freed until it answers.
  const free = (): void => void page.channel.send('Runtime.terminateExecution').catch(() => {});
  const timer = setInterval(free, 50);
  await page.channel.send('Runtime.evaluate', { expression: '0' }).catch(() => undefined);
  clearInterval(timer);
  page.responsiveness.set(false);
});
provideControl('interruptDownloads', (canResume) => {
  for (const item of runningDownloads()) item.interrupt(canResume);
});
provideControl('engineEndpoint', engineEndpoint);
