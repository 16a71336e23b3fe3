import { EventEmitter } from 'node:events';
import path from 'node:path';
import { pathToFileURL } from 'node:url';
import { announceChange } from '../../../controls';
import { BlankChannel } from '../blank-channel';
import { post } from '../channel';
import type { PageChannel } from '../channel';
import { app } from '../app/app';
import { isOffline, showConnection } from '../connection';
import { markDestroyed } from '../destroyed';
import { currentEngine } from '../engine';
import type { Engine, EnginePage } from '../engine';
import { refusableEvent } from '../events';
import { FindInPage } from './find-in-page';
import { Frames } from './frames';
import type { WebFrameMain } from './frames';
import { Navigation } from './navigation';
import { NavigationHistory } from './navigation-history';
import { PageBridge } from './page-bridge';
import { listenToConsole } from './page-console';
import { answerPageDialogs } from './page-dialogs';
import { PageEditing } from './page-editing';
import { offerFiles } from './page-file-chooser';
import { PageLook } from './page-look';
import { addPage, allPages, nextPageId, pageById, removePage } from './page-registry';
import { PageRequests } from './page-requests';
import { PageStyles } from './page-styles';
import { followTitle } from './page-title';
import { Session } from '../sessions/session';

export interface PageOptions {
  webPreferences?: Electron.WebPreferences;
  /** A page that another page opened; it exists already and waits. */
  popUp?: { page: EnginePage; opener: WebContents; sharesProcess: boolean };
}

interface AskedWindow {
  url: string;
  windowName: string;
  windowFeatures: string[];
}

type StartedNavigation = { url: string; isMainFrame: boolean; isSameDocument: boolean };

type WindowOpenHandler = (details: Electron.HandlerDetails) => Electron.WindowOpenHandlerResponse;

/** Where a page is shown: its window, or the view in a window that holds it. */
export interface PagePlace {
  focus(): void;
  /** The page wants to close, by its own script or the app's `close()`. */
  close(): void;
}

function openBlank(): EnginePage {
  const listeners: (() => void)[] = [];
  const channel = new BlankChannel(() => listeners.splice(0).forEach((listener) => listener()));
  return {
    channel,
    targetId: new Promise(() => undefined),
    onGone: (listener) => listeners.push(listener),
  };
}

let lastProcess = 1000;

/** A page, as Electron's `webContents`. */
export class WebContents extends EventEmitter {
  readonly id = nextPageId();
  readonly session: Session;
  readonly look: PageLook;
  readonly navigationHistory: NavigationHistory;
  readonly webPreferences: Electron.WebPreferences;
  readonly opener: WebContents | null;
  readonly channel: PageChannel;
  readonly requests: PageRequests;
  targetId: string | null = null;
  title = '';
  windowOpenHandler: WindowOpenHandler | undefined;
  place: PagePlace | undefined;
  /** The number of the page's process in the system, once it is known. */
  processId: number | undefined;
  readonly #ownNumber = ++lastProcess;
  readonly #sharesProcess: boolean;
  readonly #frames: Frames;
  readonly #navigation: Navigation;
  readonly #bridge: PageBridge | undefined;
  readonly #editing: PageEditing;
  readonly #styles: PageStyles;
  readonly #find: FindInPage;
  readonly #askedWindows: AskedWindow[] = [];
  #userAgent: string;
  #audioMuted = false;
  #isCrashed = false;
  #isDestroyed = false;
  #isLeaving = false;

  constructor({ webPreferences = {}, popUp }: PageOptions = {}) {
    super();
    this.webPreferences = webPreferences;
    this.opener = popUp?.opener ?? null;
    this.#sharesProcess = popUp?.sharesProcess ?? false;
    this.session =
      popUp?.opener.session ??
      (webPreferences.session as unknown as Session | undefined) ??
      Session.fromPartition(webPreferences.partition ?? '');
    const engine = currentEngine();
    const page =
      popUp?.page ?? engine?.openPage(this.session.browserContext(engine)) ?? openBlank();
    const { channel } = page;
    this.channel = channel;
    for (const domain of ['Page', 'Runtime', 'Network', 'Inspector'])
      post(channel, `${domain}.enable`);
    post(channel, 'Page.setLifecycleEventsEnabled', { enabled: true });

    const self = this.asElectron();
    this.#frames = new Frames(channel);
    this.#navigation = new Navigation(channel, this.#frames, this);
    this.navigationHistory = new NavigationHistory(this.#navigation);
    this.requests = new PageRequests({
      channel,
      frames: this.#frames,
      navigation: this.#navigation,
      hooks: this.session.webRequest,
      page: self,
    });
    this.look = new PageLook(channel, {
      backgroundThrottling: webPreferences.backgroundThrottling ?? true,
    });
    this.#editing = new PageEditing(channel);
    this.#styles = new PageStyles(() => this.mainFrame);
    this.#find = new FindInPage(() => this.mainFrame, this);
    listenToConsole(channel, this.#frames, this);
    offerFiles(channel, (paths) => this.announceFiles(paths));
    followTitle(channel, (title) => this.#titleChanged(title));
    answerPageDialogs(channel, this, () => this.#isLeaving);
    if (webPreferences.preload) {
      this.#bridge = new PageBridge({
        channel,
        frames: this.#frames,
        page: self,
        preload: webPreferences.preload,
        extraArguments: webPreferences.additionalArguments ?? [],
      });
    }
    if (webPreferences.javascript === false)
      post(channel, 'Emulation.setScriptExecutionDisabled', { value: true });
    this.#userAgent = this.session.getUserAgent();
    if (this.#userAgent)
      post(channel, 'Emulation.setUserAgentOverride', { userAgent: this.#userAgent });
    if (isOffline()) showConnection(channel);
    this.session.watchPage(page);
    channel.on('Page.windowOpen', (asked: AskedWindow) => this.#askedWindows.push(asked));
    channel.on('Inspector.targetCrashed', () => this.#crashed());
    addPage(this, page.targetId);
    if (engine) this.#settlePermissions(engine);
    void page.targetId.then((targetId) => {
      this.targetId = targetId;
      announceChange({ topic: 'windows' });
    });
    page.onGone(() => this.#gone());
    const runs = channel.send('Runtime.runIfWaitingForDebugger').catch(() => undefined);
    // A window without an opener gets its process with its first document, and the set-up with it.
    if (!popUp || popUp.sharesProcess) this.#navigation.prepared = runs;
    app.emit('web-contents-created', {}, this);
  }

  static getAllWebContents = (): WebContents[] => allPages();
  static fromId = (id: number): WebContents | undefined => pageById(id);
  static getFocusedWebContents = (): WebContents | null =>
    allPages().find((page) => page.isFocused()) ?? null;

  /** The app sees Electron's type. We hold the members of it that the app uses. */
  asElectron(): Electron.WebContents {
    return this as unknown as Electron.WebContents;
  }

  get mainFrame(): WebFrameMain {
    return this.#frames.main;
  }

  hasFrame(frameId: string): boolean {
    return this.mainFrame.framesInSubtree.some((frame) => frame.frameToken === frameId);
  }

  // Loading

  loadURL(url: string, options: Electron.LoadURLOptions = {}): Promise<void> {
    const { httpReferrer, userAgent } = options;
    if (userAgent) this.setUserAgent(userAgent);
    const referrer = typeof httpReferrer === 'string' ? httpReferrer : httpReferrer?.url;
    const loaded = this.#navigation.load(url, referrer);
    // Nobody has to wait for a load; its failure is an event, too.
    loaded.catch(() => undefined);
    return loaded;
  }

  loadFile(file: string, options: Electron.LoadFileOptions = {}): Promise<void> {
    const url = pathToFileURL(path.resolve(file));
    for (const [name, value] of Object.entries(options.query ?? {}))
      url.searchParams.set(name, String(value));
    url.search = options.search ?? url.search;
    url.hash = options.hash ?? '';
    return this.loadURL(url.href);
  }

  getURL(): string {
    return this.#navigation.url;
  }
  /** The address that the present document was asked for, before any redirect. */
  get requestedUrl(): string {
    return this.#navigation.requestedUrl;
  }
  getTitle(): string {
    return this.title;
  }
  getType(): 'window' {
    return 'window';
  }
  isLoading(): boolean {
    return this.#navigation.isLoading;
  }
  isLoadingMainFrame(): boolean {
    return this.#navigation.isLoading;
  }
  isWaitingForResponse(): boolean {
    return this.#navigation.isLoading;
  }

  reload(): void {
    this.#isCrashed = false;
    post(this.channel, 'Page.reload');
  }

  reloadIgnoringCache(): void {
    this.#isCrashed = false;
    post(this.channel, 'Page.reload', { ignoreCache: true });
  }

  stop(): void {
    post(this.channel, 'Page.stopLoading');
  }

  downloadURL(url: string): void {
    const link = `Object.assign(document.createElement('a'), {href: ${JSON.stringify(url)}, download: ''})`;
    this.mainFrame.executeInWorld('download', `${link}.click()`).catch(() => undefined);
  }

  getUserAgent(): string {
    return this.#userAgent;
  }

  setUserAgent(userAgent: string): void {
    this.#userAgent = userAgent;
    post(this.channel, 'Emulation.setUserAgentOverride', { userAgent });
  }

  setWindowOpenHandler(handler: WindowOpenHandler): void {
    this.windowOpenHandler = handler;
  }

  /** A page without a title goes by its address. */
  #titleChanged(given: string): void {
    if (this.#isDestroyed) return;
    const title = given || this.getURL().replace(/^\w+:\/\//, '');
    if (title === this.title) return;
    this.title = title;
    this.emit('page-title-updated', refusableEvent({}), title, given !== '');
  }

  /** What the page said of the window that it opens now. */
  askedWindow(): Electron.HandlerDetails {
    const { url = '', windowName = '', windowFeatures = [] } = this.#askedWindows.shift() ?? {};
    // The browser adds this one by itself.
    const features = windowFeatures.filter((feature) => feature !== 'resizable');
    return {
      url,
      frameName: windowName,
      features: features.join(','),
      disposition: features.length > 0 ? 'new-window' : 'foreground-tab',
      referrer: { url: this.getURL(), policy: 'strict-origin-when-cross-origin' },
    };
  }

  // Scripts and messages

  /** Waits for a page that loads. Nobody has to wait for the script. */
  executeJavaScript(code: string, userGesture = false): Promise<unknown> {
    const calm = this.#navigation.isLoading
      ? new Promise((resolve) => this.once('did-stop-loading', resolve))
      : Promise.resolve();
    const result = calm.then(() => this.mainFrame.executeJavaScript(code, userGesture));
    result.catch(() => undefined);
    return result;
  }

  async executeJavaScriptInIsolatedWorld(
    worldId: number,
    scripts: Electron.WebSource[],
  ): Promise<unknown> {
    const code = scripts.map((script) => script.code).join('\n;');
    return this.mainFrame.executeInWorld(`world-${worldId}`, code);
  }

  send(channel: string, ...args: unknown[]): void {
    this.#bridge?.send(channel, args);
  }

  /** Files that a person is about to drop on the page or to choose in it. */
  announceFiles(paths: string[]): void {
    this.#bridge?.announceFiles(paths);
  }

  insertCSS(css: string, options: Electron.InsertCSSOptions = {}): Promise<string> {
    return this.#styles.insert(css, options.cssOrigin === 'user');
  }

  removeInsertedCSS(key: string): Promise<void> {
    return this.#styles.remove(key);
  }

  findInPage(text: string, options?: Electron.FindInPageOptions): number {
    return this.#find.find(text, options);
  }

  stopFindInPage(action: 'clearSelection' | 'keepSelection' | 'activateSelection'): void {
    this.#find.stop(action);
  }

  // Editing

  undo(): void {
    this.#editing.run('undo');
  }
  redo(): void {
    this.#editing.run('redo');
  }
  cut(): void {
    this.#editing.run('cut');
  }
  copy(): void {
    this.#editing.run('copy');
  }
  paste(): void {
    this.#editing.run('paste');
  }
  delete(): void {
    this.#editing.run('delete');
  }
  selectAll(): void {
    this.#editing.run('selectAll');
  }
  insertText(text: string): Promise<void> {
    return this.#editing.insertText(text);
  }
  replaceMisspelling(text: string): Promise<void> {
    return this.#editing.insertText(text);
  }

  copyImageAt(x: number, y: number): void {
    announceChange({ topic: 'image-copied', detail: { webContentsId: this.id, x, y } });
  }

  // Looks

  getZoomLevel(): number {
    return this.look.zoomLevel;
  }
  getZoomFactor(): number {
    return this.look.zoomFactor;
  }

  setZoomLevel(level: number): void {
    this.look.setZoomLevel(level);
  }

  setZoomFactor(factor: number): void {
    this.look.setZoomLevel(Math.log(factor) / Math.log(1.2));
  }

  get zoomLevel(): number {
    return this.look.zoomLevel;
  }

  set zoomLevel(level: number) {
    this.look.setZoomLevel(level);
  }

  getBackgroundThrottling(): boolean {
    return this.look.backgroundThrottling;
  }

  setBackgroundThrottling(throttled: boolean): void {
    this.look.setBackgroundThrottling(throttled);
  }

  isAudioMuted(): boolean {
    return this.#audioMuted;
  }

  setAudioMuted(muted: boolean): void {
    this.#audioMuted = muted;
  }

  isFocused(): boolean {
    return this.look.focused;
  }

  focus(): void {
    this.place?.focus();
  }

  setFocused(focused: boolean): void {
    if (focused === this.look.focused) return;
    this.look.setFocused(focused);
    this.emit(focused ? 'focus' : 'blur');
  }

  /** There is no printer here: the page is told to the view, and the app hears of success. */
  print(_options?: object, callback?: (success: boolean, reason: string) => void): void {
    announceChange({ topic: 'print', detail: { webContentsId: this.id, url: this.getURL() } });
    if (callback) setImmediate(callback, true, '');
  }

  /** Developer tools attach at the engine's address; the view offers them. */
  openDevTools(options?: Electron.OpenDevToolsOptions): void {
    announceChange({ topic: 'devtools', detail: { webContentsId: this.id, ...options } });
  }

  toggleDevTools(): void {
    this.openDevTools();
  }

  isDevToolsOpened(): boolean {
    return false;
  }

  closeDevTools(): void {
    announceChange({ topic: 'devtools-closed', detail: { webContentsId: this.id } });
  }

  // Life

  getOSProcessId(): number {
    if (this.processId !== undefined) return this.processId;
    const opener = this.#sharesProcess && !this.opener?.isDestroyed() ? this.opener : undefined;
    return opener?.getOSProcessId() ?? this.#ownNumber;
  }
  getProcessId(): number {
    return this.getOSProcessId();
  }
  isCrashed(): boolean {
    return this.#isCrashed;
  }
  isDestroyed(): boolean {
    return this.#isDestroyed;
  }

  forcefullyCrashRenderer(): void {
    // The page can't answer any more.
    this.channel.send('Page.crash').catch(() => undefined);
  }

  close(): void {
    if (this.place) this.place.close();
    else this.end();
  }

  /** Lets the page run its last scripts, then ends it. */
  end(): void {
    post(this.channel, 'Page.close');
  }

  /** Ends the page at once; it isn't asked. */
  destroyNow(): void {
    if (this.#isDestroyed) return;
    this.#isLeaving = true;
    this.end();
    this.#gone();
  }

  #settlePermissions(engine: Engine): void {
    const { permissions } = this.session;
    const context = this.session.browserContext(engine);
    this.on('did-start-navigation', ({ url, isMainFrame, isSameDocument }: StartedNavigation) => {
      if (!isMainFrame || isSameDocument) return;
      permissions.settle({ engine, context, page: this.asElectron(), url }).catch(() => undefined);
    });
  }

  #crashed(): void {
    this.#isCrashed = true;
    const details = { reason: 'crashed', exitCode: 5 };
    this.emit('render-process-gone', {}, details);
    app.emit('render-process-gone', {}, this, details);
  }

  #gone(): void {
    if (this.#isDestroyed) return;
    this.#isDestroyed = true;
    removePage(this);
    this.look.end();
    this.requests.end();
    this.emit('destroyed');
    // The browser may still tell of what the page was doing.
    this.removeAllListeners();
    markDestroyed(this);
  }
}
