import { log, loggableUrl } from '@main/shared/logger';
import { withinTime } from '@main/shared/time-limit';
import type { BrowserWindow } from 'electron';
import { setTimeout as pause } from 'node:timers/promises';
import { openHiddenWindow } from './hidden-window';

const READ_LIMIT_MS = 30_000;
const POLL_MS = 500;

const pathOf = (address: string): string =>
  URL.canParse(address) ? new URL(address).pathname : '';

/** Reads JSON as a page shows it, in one hidden window of the account. */
export class PageReader {
  #window: BrowserWindow | null = null;

  constructor(private readonly accountUuid: string) {}

  close(): void {
    if (this.#window && !this.#window.isDestroyed()) this.#window.destroy();
    this.#window = null;
  }

  async readJson(url: string): Promise<unknown> {
    const window = this.#openWindow(url);
    const deadline = Date.now() + READ_LIMIT_MS;
    // What the window showed before must not pass for the answer.
    await this.#load(window, 'about:blank', deadline);
    await this.#load(window, url, deadline);

    let problem = `${url} produced no readable response`;
    while (Date.now() < deadline) {
      if (window.isDestroyed()) throw new Error('window closed while retrying');
      const address = window.webContents.getURL();
      if (pathOf(address) !== pathOf(url)) {
        problem = `${url} did not load; window is on ${loggableUrl(address)}`;
      } else {
        const text = await this.#visibleText(window, deadline);
        try {
          if (text) return JSON.parse(text);
        } catch (error) {
          problem = `${url} returned unparseable JSON: ${String(error)}`;
        }
      }
      await pause(POLL_MS);
    }
    throw new Error(problem);
  }

  #openWindow(url: string): BrowserWindow {
    try {
      this.#window ??= openHiddenWindow(this.accountUuid);
      return this.#window;
    } catch (error) {
      const data = { error: String(error) };
      log('ERROR', 'AccountBootstrap', 'Could not open a window to retry through', data);
      throw new Error(`${url} could not be read and no window was available`, { cause: error });
    }
  }

  /** What did not load shows in the page's address and text. */
  async #load(window: BrowserWindow, url: string, deadline: number): Promise<void> {
    await withinTime(window.loadURL(url), deadline - Date.now()).catch(() => {});
  }

  async #visibleText(window: BrowserWindow, deadline: number): Promise<string> {
    let text = '';
    const reading = window.webContents
      .executeJavaScript('document.body.innerText')
      .then((found: unknown) => (text = String(found ?? '').trim()));
    // A script waits for as long as its page loads.
    await withinTime(reading, deadline - Date.now()).catch(() => {});
    return text;
  }
}
