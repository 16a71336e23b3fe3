import { EventEmitter } from 'node:events';
import { announceChange } from '../../../controls';
import { readSettings } from '../../../settings';
import { dock } from '../../system/dock';
import { Menu } from '../../system/menu';
import { nativeImage } from '../../system/native-image';
import { getAppName, getPath, setAppName, setPath } from './app-folders';
import type { PathName } from './app-folders';
import { appMetrics } from './app-metrics';
import { AppQuit } from './app-quit';
import { CommandLine } from './command-line';
import { currentEngine } from '../engine';
import { refusableEvent } from '../events';
import { LaunchLock } from './launch-lock';
import { onNewSession } from '../sessions/session';
import { isAppReady, setAppReady } from './readiness';
import { SystemClaims } from './system-claims';
import { userAgent } from './user-agent';
import { focusWindow, stackedWindows, windowsByAge } from '../windows/window-stack';

export interface Relaunch {
  execPath: string;
  args: string[];
}

/** Electron lacks them there. */
function refuseOnLinux(name: string): void {
  if (process.platform === 'linux') throw new TypeError(`app.${name} is not a function`);
}

/** The running app, as Electron's `app`. Outside a run (in unit tests) it is ready from the start. */
class App extends EventEmitter {
  readonly commandLine = new CommandLine();
  readonly runningUnderARM64Translation = false;
  readonly relaunches: Relaunch[] = [];
  readonly claims = new SystemClaims();
  readonly #quit = new AppQuit(this);
  appPath = process.cwd();
  #readiness: Promise<void> = Promise.resolve();
  #lock: LaunchLock | undefined;
  #badge = 0;
  #isHidden = false;
  #isActive = false;

  // Start

  isReady(): boolean {
    return isAppReady();
  }

  whenReady(): Promise<void> {
    return this.#readiness;
  }

  /** Begins a run; the answer makes the app ready. */
  startRun(endProcess: (exitCode: number) => void): () => void {
    setAppReady(false);
    this.#quit.endProcess = endProcess;
    this.on('quit', (_event, exitCode: number) => process.emit('exit', exitCode));
    let resolve: () => void;
    this.#readiness = new Promise((done) => (resolve = done));
    return () => {
      setAppReady(true);
      this.#quitBySignal();
      this.emit('will-finish-launching');
      this.emit('ready', {}, {});
      resolve();
    };
  }

  /** The browser part's handlers take the place of those that the app set while it loaded. */
  #quitBySignal(): void {
    for (const signal of ['SIGTERM', 'SIGINT', 'SIGHUP'] as const) {
      process.removeAllListeners(signal);
      process.once(signal, () => this.quit());
    }
  }

  requestSingleInstanceLock(additionalData?: object): boolean {
    if (readSettings(process.env).anotherInstanceRuns) return false;
    this.#lock ??= new LaunchLock(getPath('userData'));
    const isOurs = this.#lock.take(({ argv, workingDirectory, additionalData: data }) =>
      this.secondLaunch(argv, workingDirectory, data),
    );
    if (!isOurs)
      this.#lock.handOver({ argv: process.argv, workingDirectory: process.cwd(), additionalData });
    return isOurs;
  }

  hasSingleInstanceLock(): boolean {
    return this.#lock?.isHeld ?? false;
  }

  releaseSingleInstanceLock(): void {
    this.#lock?.release();
  }

  /** Another launch hands over its arguments; the app hears of it once it is ready. */
  secondLaunch(argv: string[], workingDirectory = process.cwd(), additionalData?: unknown): void {
    void this.whenReady().then(() =>
      this.emit('second-instance', {}, argv, workingDirectory, additionalData),
    );
  }

  openUrl(url: string): void {
    this.emit('open-url', refusableEvent({}), url);
  }

  // End

  quit(): void {
    this.#quit.quit();
  }

  exit(exitCode = 0): void {
    this.#quit.exit(exitCode);
  }

  relaunch(options: Partial<Relaunch> = {}): void {
    const { execPath = process.execPath, args = process.argv.slice(1) } = options;
    this.relaunches.push({ execPath, args });
    announceChange({ topic: 'relaunch', detail: { execPath, args } });
  }

  windowClosed(): void {
    this.#quit.windowClosed();
  }

  /** Its page holds on, and with it the app. */
  windowStays(): void {
    this.#quit.callOff();
  }

  // Facts

  get isPackaged(): boolean {
    return readSettings(process.env).isPackaged;
  }

  get name(): string {
    return getAppName();
  }

  set name(name: string) {
    setAppName(name);
  }

  getName(): string {
    return getAppName();
  }

  setName(name: string): void {
    setAppName(name);
  }

  getVersion(): string {
    return readSettings(process.env).version;
  }

  getLocale(): string {
    return readSettings(process.env).locale;
  }

  getSystemLocale(): string {
    return this.getLocale();
  }

  getPreferredSystemLanguages(): string[] {
    return [this.getLocale()];
  }

  getAppPath(): string {
    return this.appPath;
  }

  getPath(name: PathName): string {
    return getPath(name);
  }

  setPath(name: PathName, path: string): void {
    setPath(name, path);
  }

  get userAgentFallback(): string {
    return userAgent.fallback;
  }

  set userAgentFallback(text: string) {
    userAgent.fallback = text;
  }

  // The person's desktop

  /** macOS keeps the order of the windows; elsewhere the oldest comes forward. */
  focus(_options?: Electron.FocusOptions): void {
    const inOrder = process.platform === 'darwin' ? stackedWindows().toReversed() : windowsByAge();
    inOrder.find((window) => window.canTakeFocus())?.focus();
  }

  /** macOS tells when the app comes to the front and leaves it. */
  setActive(isActive: boolean): void {
    if (isActive === this.#isActive || process.platform !== 'darwin') return;
    this.#isActive = isActive;
    this.emit(isActive ? 'did-become-active' : 'did-resign-active', {});
  }

  /** The person picks the app in the dock. */
  activate(): void {
    this.emit(
      'activate',
      {},
      stackedWindows().some((window) => window.isVisible()),
    );
  }

  hide(): void {
    this.#isHidden = true;
    focusWindow(null);
  }

  show(): void {
    this.#isHidden = false;
  }

  isHidden(): boolean {
    return this.#isHidden;
  }

  get dock(): typeof dock | undefined {
    return process.platform === 'darwin' ? dock : undefined;
  }

  get applicationMenu(): Menu | null {
    return Menu.getApplicationMenu();
  }

  set applicationMenu(menu: Menu | null) {
    Menu.setApplicationMenu(menu);
  }

  get badgeCount(): number {
    return this.#badge;
  }

  set badgeCount(count: number) {
    this.#badge = count;
  }

  getBadgeCount(): number {
    return this.#badge;
  }

  setBadgeCount(count = 0): boolean {
    this.#badge = count;
    return true;
  }

  setAppUserModelId(_id: string): void {}
  setDesktopName(_name: string): void {}
  setAboutPanelOptions(_options: Electron.AboutPanelOptionsOptions): void {}
  disableHardwareAcceleration(): void {}

  getLoginItemSettings(_options?: object): Electron.LoginItemSettings {
    refuseOnLinux('getLoginItemSettings');
    return this.claims.loginItem();
  }

  setLoginItemSettings(settings: Electron.Settings): void {
    refuseOnLinux('setLoginItemSettings');
    this.claims.setLoginItem(settings);
  }

  setAsDefaultProtocolClient(scheme: string, _path?: string, _args?: string[]): boolean {
    return this.claims.claim(scheme);
  }

  removeAsDefaultProtocolClient(scheme: string, _path?: string, _args?: string[]): boolean {
    return this.claims.release(scheme);
  }

  isDefaultProtocolClient(scheme: string, _path?: string, _args?: string[]): boolean {
    return this.claims.isOurs(scheme);
  }

  getApplicationNameForProtocol(url: string): string {
    return this.claims.handlerOf(url.replace(/:.*/, ''), this.name);
  }

  // Diagnostics

  getAppMetrics(): Electron.ProcessMetric[] {
    return appMetrics(currentEngine());
  }

  getGPUFeatureStatus(): Electron.GPUFeatureStatus {
    return { gpu_compositing: 'disabled_software' } as Electron.GPUFeatureStatus;
  }

  /** Rejects without a graphics processor, as Electron does. */
  async getGPUInfo(_infoType: 'basic' | 'complete'): Promise<unknown> {
    const engine = currentEngine();
    if (!engine) throw new Error('GPU access not allowed. Reason: no GPU');
    const { gpu } = await engine.browser.send<{ gpu: { devices: object[] } }>('SystemInfo.getInfo');
    return { gpuDevice: gpu.devices };
  }

  /** Electron's own process ends where macOS is asked for a large icon. */
  getFileIcon(_path: string, options?: Electron.FileIconOptions): Promise<Electron.NativeImage> {
    if (process.platform === 'darwin' && options?.size === 'large') {
      setImmediate(() => {
        throw new Error('macOS has no large file icons');
      });
    }
    return Promise.resolve(nativeImage.createEmpty());
  }
}

export const app = new App();
onNewSession((session) => app.emit('session-created', session));
