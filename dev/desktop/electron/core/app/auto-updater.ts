import { EventEmitter } from 'node:events';
import { provideControl } from '../../../controls';
import { fetchInSession } from '../sessions/net-fetch';
import { Session } from '../sessions/session';
import { windowsByAge } from '../windows/window-stack';
import { app } from './app';

declare module '../../../controls' {
  interface Controls {
    /** Address of the update that macOS would put in place of the running app; null = none. */
    'updates.installed': () => string | null;
  }
}

interface Offer {
  url: string;
  name?: string;
  notes?: string;
  pub_date?: string;
}

/**
 * The system's own updater: macOS asks a feed, fetches what it offers and replaces the app. On the
 * others an update library only tells its quit here.
 */
class AutoUpdater extends EventEmitter {
  installed: string | null = null;
  #feed: { url: string; headers?: Record<string, string> } | undefined;
  #waiting: string | undefined;

  getFeedURL(): string {
    return this.#feed?.url ?? '';
  }

  setFeedURL(options: Electron.FeedURLOptions): void {
    if (typeof options?.url !== 'string') {
      throw new Error("Expected options object to contain a 'url' string property in setFeedUrl");
    }
    this.#feed = options;
  }

  checkForUpdates(): void {
    if (process.platform !== 'darwin') return;
    this.#check().catch((error: unknown) => this.emit('error', error));
  }

  /** The windows close before the app quits, so those that only hide keep the old version running. */
  quitAndInstall(): void {
    if (process.platform !== 'darwin') return;
    if (!this.#waiting) {
      this.emit('error', new Error('No update available, can’t quit and install'));
      return;
    }
    this.emit('before-quit-for-update');
    const install = (): void => {
      this.installed = this.#waiting ?? null;
      app.relaunch();
      app.quit();
    };
    const windows = windowsByAge();
    if (windows.length === 0) return install();
    app.once('window-all-closed', install);
    for (const window of windows) if (!window.isDestroyed()) window.close();
  }

  async #check(): Promise<void> {
    if (!this.#feed) throw new Error('Update URL is not set');
    const { url, headers } = this.#feed;
    this.emit('checking-for-update');
    const answer = await fetchInSession(Session.defaultSession, url, { headers });
    if (answer.status === 204) {
      this.emit('update-not-available');
      return;
    }
    if (!answer.ok) throw new Error(`Update check failed. Server sent ${answer.status}.`);
    const offer = (await answer.json()) as Offer;
    this.emit('update-available');
    const update = await fetchInSession(Session.defaultSession, offer.url, { headers });
    if (!update.ok) throw new Error(`Update download failed. Server sent ${update.status}.`);
    await update.arrayBuffer();
    this.#waiting = offer.url;
    const date = offer.pub_date ? new Date(offer.pub_date) : new Date();
    this.emit('update-downloaded', {}, offer.notes ?? '', offer.name ?? '', date, offer.url);
  }
}

export const autoUpdater = new AutoUpdater();

provideControl('updates.installed', () => autoUpdater.installed);
