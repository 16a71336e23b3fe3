import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { chromium } from 'playwright-core';
import type { Browser, Locator, Page } from 'playwright-core';
import type { WindowSnapshot } from '../electron/core/window-controls';
import type { Connection } from '../server/connection';
import { AppProcess } from './app-process';
import { connect } from './connect';
import { DesktopControls } from './desktop-controls';
import { keyPresses } from './keys';
import type { LaunchOptions } from './options';
import { findPage, firstArrival, isNamed, openPages, placeOf } from './pages';
import type { OpenPage } from './pages';

/** Shorter than a test's own limit, so that a failure names what was missing. */
const WAIT_LIMIT_MS = 30_000;
const POLL_MS = 25;

const pause = (time: number): Promise<void> => new Promise((resolve) => setTimeout(resolve, time));

/** A running app, its windows and the system around it, in the hands of a test. */
export class Desktop extends DesktopControls {
  private constructor(
    readonly home: string,
    private readonly keepsHome: boolean,
    private readonly app: AppProcess,
    connection: Connection,
    private readonly browser: Browser,
  ) {
    super(connection);
  }

  static async launch(options: LaunchOptions = {}): Promise<Desktop> {
    const home = options.home ?? (await mkdtemp(path.join(tmpdir(), 'lumivane-desktop-')));
    const app = new AppProcess(home, { relaunches: 'record', foreground: 'played', ...options });
    try {
      const connection = await connect(await app.address);
      const endpoint = await connection.plain().engineEndpoint();
      // The defaults would show a light system to every page that opens later.
      const browser = await chromium.connectOverCDP(endpoint, { noDefaults: true });
      for (const context of browser.contexts()) {
        context.setDefaultTimeout(WAIT_LIMIT_MS);
        // Unheard, each would be answered before the app can: "leave", for a page that holds on.
        context.on('dialog', () => undefined);
      }
      return new Desktop(home, options.home !== undefined, app, connection, browser);
    } catch (error) {
      app.kill();
      await app.finished;
      if (!options.home) await rm(home, { recursive: true, force: true });
      throw new Error(`The app did not come up\n${app.log}`, { cause: error });
    }
  }

  /** What the app wrote to its output. */
  get log(): string {
    return this.app.log;
  }

  /** Waits until `read` answers something, and says what it waited for when it doesn't. */
  async waitFor<Value>(
    what: string,
    read: () => Promise<Value | undefined | null | false>,
    limit = WAIT_LIMIT_MS,
  ): Promise<Value> {
    const end = Date.now() + limit;
    for (;;) {
      const value = await read();
      if (value) return value;
      if (Date.now() > end) throw new Error(`Waited in vain for ${what}\n${this.log}`);
      await pause(POLL_MS);
    }
  }

  private async find(name: string): Promise<OpenPage | undefined> {
    // The topmost window of a name is the one that a person sees.
    return openPages(await this.controls.listWindows()).findLast((page) => isNamed(page, name));
  }

  /** The window that shows this page, itself or in a view; undefined when there is none. */
  async window(name: string): Promise<WindowSnapshot | undefined> {
    const page = await this.find(name);
    return (await this.controls.listWindows()).find((window) => window.id === page?.windowId);
  }

  /**
   * The name of the page that has the keyboard; undefined while no window has it. Pages themselves
   * can't tell: each believes to have the focus as long as a test looks on.
   */
  async keyboardPage(): Promise<string | undefined> {
    const windows = await this.controls.listWindows();
    const id = windows.find((window) => window.focused)?.keyboardPageId;
    return openPages(windows).find((page) => page.webContentsId === id)?.name;
  }

  /** An open page by its name ("tab-window") or, outside the app's own pages, by its address. */
  async page(name: string): Promise<Page | undefined> {
    const open = await this.find(name);
    const page = open && (await findPage(this.browser, open.targetId));
    if (page && open.name !== '') await firstArrival(page);
    return page;
  }

  /** Waits until the page is there and its window visible. */
  waitForWindow(name: string, limit?: number): Promise<Page> {
    return this.waitFor(
      `the window "${name}"`,
      async () => (await this.find(name))?.visible && this.page(name),
      limit,
    );
  }

  /** Waits until the page exists, shown or not. */
  waitForPage(name: string, limit?: number): Promise<Page> {
    return this.waitFor(`the page "${name}"`, () => this.page(name), limit);
  }

  /** Presses keys as a person does: the app's key handlers and its menu come before the page. */
  async press(windowName: string, keys: string): Promise<void> {
    const { id } = await this.waitFor(`the window "${windowName}"`, () => this.window(windowName));
    for (const key of keyPresses(keys)) {
      try {
        await this.controls.input(id, key);
      } catch (error) {
        // A key can close its window, which then hears nothing of the rest.
        const windows = await this.controls.listWindows();
        if (windows.some((window) => window.id === id)) throw error;
        return;
      }
    }
  }

  /** Presses keys that count everywhere, as soon as the app has claimed them. */
  async pressShortcut(keys: string): Promise<void> {
    await this.waitFor(`the shortcut "${keys}"`, () => this.shortcuts.press(keys));
  }

  /** The middle of an element, as a place in its window. */
  private async placeInWindow(
    windowName: string,
    target: Locator,
  ): Promise<{ id: number; x: number; y: number }> {
    const window = await this.waitFor(`the window "${windowName}"`, () => this.window(windowName));
    const box = await this.waitFor('a place on the page to click', () => placeOf(target));
    const page = await this.find(windowName);
    const view = window.views.find((candidate) => candidate.targetId === page?.targetId);
    return {
      id: window.id,
      x: (view?.bounds.x ?? 0) + box.x + box.width / 2,
      y: (view?.bounds.y ?? 0) + box.y + box.height / 2,
    };
  }

  /** Clicks in the middle of an element with the window's own pointer, focus included. */
  async click(
    windowName: string,
    target: Locator,
    button: 'left' | 'middle' | 'right' = 'left',
  ): Promise<void> {
    const { id, ...place } = await this.placeInWindow(windowName, target);
    await this.controls.input(id, { type: 'mouseMove', ...place });
    for (const type of ['mouseDown', 'mouseUp'] as const) {
      await this.controls.input(id, { type, ...place, button, clickCount: 1 });
    }
  }

  /** Lets go of files over an element. Only these have paths for the app; those of scripts don't. */
  async dropFiles(windowName: string, target: Locator, paths: string[]): Promise<void> {
    const { id, ...place } = await this.placeInWindow(windowName, target);
    await this.controls.input(id, { type: 'dropFiles', ...place, paths });
  }

  /** Quits as the person does, and answers the exit code. Fails after an unexpected dialog. */
  async quit(limit = WAIT_LIMIT_MS): Promise<number | null> {
    const dialogs = await this.dialogs.read();
    await this.controls.quit().catch(() => undefined);
    const code = await this.exit(limit);
    const unexpected = dialogs.filter((dialog) => dialog.state === 'unexpected');
    if (unexpected.length > 0) {
      throw new Error(`Nobody expected these dialogs: ${JSON.stringify(unexpected)}`);
    }
    return code;
  }

  /** Waits for an exit that was asked for elsewhere; an app that hangs is ended and reported. */
  async exit(limit = WAIT_LIMIT_MS): Promise<number | null> {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const ended = await Promise.race([
      this.app.exited.then((code) => ({ code })),
      new Promise<undefined>((resolve) => {
        timer = setTimeout(() => resolve(undefined), limit);
      }),
    ]);
    clearTimeout(timer);
    await this.kill();
    if (!ended) throw new Error(`The app did not quit in time\n${this.log}`);
    return ended.code;
  }

  /** Ends everything at once, as a power cut does. Harmless after the app's own end. */
  async kill(): Promise<void> {
    this.app.kill();
    await this.app.finished;
    this.connection.close();
    await this.browser.close().catch(() => undefined);
    if (!this.keepsHome) await rm(this.home, { recursive: true, force: true, maxRetries: 5 });
  }
}

export const launchDesktop = (options?: LaunchOptions): Promise<Desktop> => Desktop.launch(options);

/** For launches that end by themselves, such as one that finds the app running already. */
export async function runToExit(
  options: LaunchOptions & { home: string },
  limitMs = WAIT_LIMIT_MS,
): Promise<{ code: number | null; log: string }> {
  const app = new AppProcess(options.home, { relaunches: 'record', ...options });
  const limit = setTimeout(() => app.kill(), limitMs);
  const code = await app.exited;
  clearTimeout(limit);
  await app.finished;
  return { code, log: app.log };
}
