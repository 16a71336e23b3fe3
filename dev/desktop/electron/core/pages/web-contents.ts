import { EventEmitter } from 'node:events';
import path from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { pathToFileURL } from 'node:url';
import { announceChange } from '../../../controls';
import { reportShellRequest } from '../../system/shell';
import { app } from '../app/app';
import { requireReady } from '../app/readiness';
import { BlankChannel } from '../blank-channel';
import { post } from '../channel';
import { isOffline, showConnection } from '../connection';
import { markDestroyed } from '../destroyed';
import { currentEngine } from '../engine';
import type { Engine, EnginePage } from '../engine';
import { refusableEvent } from '../events';
import { OrderedChannel } from '../ordered-channel';
import { Session } from '../sessions/session';
import { AskedWindows } from './asked-windows';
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
import { showPageNotifications } from './page-notifications';
import { addPage, allPages, nextPageId, pageById, removePage } from './page-registry';
import { PageRequests } from './page-requests';
import { PageStyles } from './page-styles';
import { followTitle } from './page-title';
import { Responsiveness } from './responsiveness';
import { takeSiteZoom, zoomSite } from './site-zoom';

export interface PageOptions {
  webPreferences?: Electron.WebPreferences;
  /** A page that another page opened; it exists already and waits. */
  popUp?: { page: EnginePage; opener: WebContents; sharesProcess: boolean };
}

type StartedNavigation = { url: string; isMainFrame: boolean; isSameDocument: boolean };

type WindowOpenHandler = (details: Electron.HandlerDetails) => Electron.WindowOpenHandlerResponse;

/** Where a page is shown: its window, or the view in a window that holds it. */
export interface PagePlace {
  /** The app gives the page the keyboard. */
  focus(): void;
  /** The page has arrived somewhere, which gives it the keyboard inside its window. */
  arrive(): void;
  /** After everybody else has heard of the page's end. */
  ended(): void;
}

/** A page that hangs doesn't answer. */
const ANSWER_LIMIT_MS = 200;

/** Who closes a window waits less patiently than who clicks in it. */
const CLOSE_LIMIT_MS = 5000;
const CLOSE_AGAIN_MS = 300;

export const answered = (asked: Promise<unknown>, limit = ANSWER_LIMIT_MS): Promise<unknown> =>
  Promise.race([asked.catch(() => undefined), pause(limit, undefined, { ref: false })]);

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
  readonly channel: OrderedChannel;
  readonly requests: PageRequests;
  readonly askedWindows: AskedWindows;
  readonly responsiveness = new Responsiveness(this);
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
  #userAgent: string;
  #audioMuted = false;
  #isCrashed = false;
  #isDestroyed = false;
  #isLeaving = false;
  #closeTimer: NodeJS.Timeout | undefined;

  constructor({ webPreferences = {}, popUp }: PageOptions = {}) {
    requireReady('Cannot create WebContents before app is ready');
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
    // A page without a browser is there at once.
    const channel = new OrderedChannel(page.channel, engine ? setImmediate : queueMicrotask);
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
    this.on('did-navigate', () => takeSiteZoom(this));
    if (webPreferences.focusOnNavigation ?? true)
      this.on('did-navigate', () => this.place?.arrive());
    this.#editing = new PageEditing(channel);
    this.#styles = new PageStyles(() => this.mainFrame);
    this.#find = new FindInPage(() => this.mainFrame, this);
    listenToConsole(channel, this.#frames, this);
    showPageNotifications(channel);
    offerFiles(channel, (paths) => this.announceFiles(paths));
    followTitle(channel, (title) => this.#titleChanged(title));
    answerPageDialogs(channel, this, {
      isLeaving: () => this.#isLeaving,
      stay: () => this.#navigation.stay(),
    });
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
    this.askedWindows = new AskedWindows(channel, this);
    this.on('external-address', (url: string, frame: WebFrameMain) => {
      const isMainFrame = frame.parent === null;
      const details = { externalURL: url, requestingUrl: frame.url, isMainFrame };
      void this.session.permissions.mayLeaveApp(self, details).then((granted) => {
        if (granted) reportShellRequest('openExternal', url);
      });
    });
    channel.on('Inspector.targetCrashed', () => this.#crashed());
    addPage(this, page.targetId);
    if (engine) this.#settlePermissions(engine);
    void page.targetId.then((targetId) => {
      this.targetId = targetId;
      announceChange({ topic: 'windows' });
    });
    page.onGone(() => {
      clearInterval(this.#closeTimer);
      channel.inOrder(() => this.#gone());
    });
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
    return this.#navigation.reachedUrl;
  }
  /** Where the page is, or is going. */
  get address(): string {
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

  // Scripts and messages

  executeJavaScript(code: string, userGesture = false): Promise<unknown> {
    return this.#whenLoaded(() => this.mainFrame.executeJavaScript(code, userGesture));
  }

  executeJavaScriptInIsolatedWorld(
    worldId: number,
    scripts: Electron.WebSource[],
  ): Promise<unknown> {
    const code = scripts.map((script) => script.code).join('\n;');
    return this.#whenLoaded(() => this.mainFrame.executeInWorld(`world-${worldId}`, code));
  }

  /** Waits for a page that loads, or has yet to. Nobody has to wait for the script. */
  #whenLoaded(run: () => Promise<unknown>): Promise<unknown> {
    const isCalm = this.getURL() !== '' && !this.#navigation.isLoading;
    const result = isCalm
      ? run()
      : new Promise((resolve) => this.once('did-stop-loading', resolve)).then(run);
    result.catch(() => undefined);
    return result;
  }

  send(channel: string, ...args: unknown[]): void {
    try {
      this.#bridge?.send(channel, args);
    } catch (error) {
      console.error('Error sending from webFrameMain: ', error);
    }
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
    zoomSite(this, level);
  }

  setZoomFactor(factor: number): void {
    this.setZoomLevel(Math.log(factor) / Math.log(1.2));
  }

  get zoomLevel(): number {
    return this.look.zoomLevel;
  }

  set zoomLevel(level: number) {
    this.setZoomLevel(level);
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

  /**
   * The page is gone for the app in the next task, whatever it was doing; its last scripts run
   * unheard. It may hold on only when it is asked.
   */
  close(options?: Electron.CloseOpts): void {
    if (options?.waitForBeforeUnload) return this.askToEnd();
    this.#isLeaving = true;
    this.#end();
    setImmediate(() => this.#gone());
  }

  /** To close a page counts as a person's use of it, without which the browser wouldn't let it hold on. */
  askToEnd(): void {
    const used = this.channel.send('Runtime.evaluate', { expression: '0', userGesture: true });
    this.responsiveness.watch(used, CLOSE_LIMIT_MS).catch(() => undefined);
    void answered(used).then(() => post(this.channel, 'Page.close'));
  }

  /** Ends the page without another word from it. */
  destroyNow(): void {
    if (this.#isDestroyed) return;
    this.#isLeaving = true;
    this.#bridge?.end();
    const silenced = this.channel.send('Emulation.setScriptExecutionDisabled', { value: true });
    void answered(silenced).then(() => this.#end());
    setImmediate(() => this.#gone());
  }

  /** The browser overhears the wish while it still settles an earlier one. */
  #end(): void {
    const ask = (): void => post(this.channel, 'Page.close');
    this.#closeTimer ??= setInterval(ask, CLOSE_AGAIN_MS).unref();
    ask();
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
    this.#bridge?.end();
    this.look.end();
    this.requests.end();
    markDestroyed(this);
    this.emit('destroyed');
    this.place?.ended();
    // The browser may still tell of what the page was doing.
    this.removeAllListeners();
  }
}
