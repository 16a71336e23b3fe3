import type { EventEmitter } from 'node:events';
import { post, TargetGone } from '../channel';
import type { OrderedChannel } from '../ordered-channel';
import { refusableEvent } from '../events';
import { isFirstDocument } from '../first-document';
import type { Frames, WebFrameMain } from './frames';
import { errorNumber, LoadError } from './load-errors';

interface HistoryEntry {
  id: number;
  url: string;
  title: string;
}

interface History {
  currentIndex: number;
  entries: HistoryEntry[];
}

interface StartedNavigation {
  frameId: string;
  url: string;
  loaderId: string;
  navigationType: string;
}

function withoutFirstDocument({ currentIndex, entries }: History): History {
  const [first] = entries;
  if (!first || !isFirstDocument(first.url)) return { currentIndex, entries };
  return { currentIndex: currentIndex - 1, entries: entries.slice(1) };
}

const isNetworkScheme = (url: string): boolean => /^(https?|file):/i.test(url);

const isBrowserScheme = (url: string): boolean =>
  /^(about|blob|chrome(-\w+)?|data|devtools|filesystem|javascript|view-source):/i.test(url);

/** Where a page is, was and is going; raises Electron's navigation events in Electron's order. */
export class Navigation {
  /** Where the page is, or is going. */
  url = '';
  /** What led to the present document; redirects may have changed it on the way. */
  requestedUrl = '';
  isLoading = false;
  /**
   * Settled when the page's process has taken what was set up for it. A document that comes sooner
   * would miss its scripts, and we its events.
   */
  prepared: Promise<unknown> = Promise.resolve();
  history: History = { currentIndex: -1, entries: [] };
  readonly #channel: OrderedChannel;
  readonly #frames: Frames;
  readonly #events: EventEmitter;
  /** Frames whose page asked for a navigation that has not begun yet, with its address. */
  readonly #askedByPage = new Map<string, string>();
  readonly #statuses = new Map<string, { code: number; text: string }>();
  readonly #failures = new Map<string, string>();
  #committedUrl = '';
  #committedLoader = '';
  #startedLoader = '';
  #startedUrl = '';

  constructor(channel: OrderedChannel, frames: Frames, events: EventEmitter) {
    this.#channel = channel;
    this.#frames = frames;
    this.#events = events;
    this.#listen();
  }

  /** The last address that the page arrived at. */
  get reachedUrl(): string {
    return this.#committedUrl;
  }

  load(url: string, referrer?: string): Promise<void> {
    const arrival = this.#arrival(url);
    this.url = url;
    // Requests wait for the preparation themselves, which lets them begin sooner.
    const mayBegin = isNetworkScheme(url) ? undefined : this.prepared;
    const begin = (): void => {
      this.#channel.send('Page.navigate', { url, referrer }).catch((error: unknown) => {
        if (!(error instanceof TargetGone)) this.#refused(url);
      });
    };
    if (mayBegin) void mayBegin.then(begin);
    else begin();
    return arrival;
  }

  clearHistory(): void {
    const entry = this.history.entries[this.history.currentIndex];
    this.history = entry ? { currentIndex: 0, entries: [entry] } : this.history;
    post(this.#channel, 'Page.resetNavigationHistory');
  }

  goTo(index: number): void {
    const entry = this.history.entries[index];
    if (entry) post(this.#channel, 'Page.navigateToHistoryEntry', { entryId: entry.id });
  }

  /** The page holds on to what was typed in it. The browser tells the end of loading next. */
  stay(): void {
    this.#startedLoader = this.#committedLoader;
  }

  /** Asks the app whether the page may leave for an address. */
  mayNavigate(frameId: string, url: string): boolean {
    if (!this.#frames.isMain(frameId) || this.#askedByPage.get(frameId) !== url) return true;
    this.#askedByPage.delete(frameId);
    const event = refusableEvent(this.#details(frameId, url, false));
    this.#events.emit('will-navigate', event, url, false, true);
    return !event.defaultPrevented;
  }

  mayRedirect(frameId: string, url: string): boolean {
    const isMainFrame = this.#frames.isMain(frameId);
    const event = refusableEvent(this.#details(frameId, url, false));
    this.#events.emit('will-redirect', event, url, false, isMainFrame);
    return !event.defaultPrevented;
  }

  /** Settles as Electron's `loadURL` does: on the page's own events. */
  #arrival(url: string): Promise<void> {
    const events = this.#events;
    return new Promise((resolve, reject) => {
      let failure: LoadError | undefined;
      let begun = false;
      const settle = (error?: LoadError): void => {
        for (const [name, listener] of Object.entries(listeners)) events.off(name, listener);
        if (error) reject(error);
        else resolve();
      };
      const listeners = {
        'did-start-navigation': (details: { isMainFrame: boolean; isSameDocument: boolean }) => {
          if (!details.isMainFrame || details.isSameDocument) return;
          if (begun) settle(new LoadError(-3, 'ERR_ABORTED', url));
          begun = true;
        },
        'did-navigate-in-page': (_event: unknown, _url: string, isMainFrame: boolean) => {
          if (isMainFrame && !begun) settle();
        },
        'did-fail-load': (
          _event: unknown,
          code: number,
          description: string,
          failedUrl: string,
          isMainFrame: boolean,
        ) => {
          if (isMainFrame) failure ??= new LoadError(code, description, failedUrl);
        },
        // The document before this one may only now come to its end.
        'did-finish-load': () => begun && settle(failure),
        'did-stop-loading': () => {
          if (begun || failure) settle(failure ?? new LoadError(-2, 'ERR_FAILED', url));
        },
        destroyed: () => settle(new LoadError(-2, 'ERR_FAILED', url)),
      };
      for (const [name, listener] of Object.entries(listeners)) events.on(name, listener);
    });
  }

  /** The browser takes nothing for an address that isn't one. */
  #refused(url: string): void {
    this.url = this.#committedUrl;
    this.#events.emit('did-fail-load', {}, -300, 'ERR_INVALID_URL', url, true);
    this.#events.emit('did-stop-loading', {});
  }

  #listen(): void {
    const channel = this.#channel;
    channel.on('Page.frameRequestedNavigation', ({ frameId, url, disposition }: Requested) => {
      if (disposition === 'currentTab') this.#askedByPage.set(frameId, url);
    });
    channel.on('Page.frameStartedNavigating', (event: StartedNavigation) => this.#started(event));
    channel.on('Network.responseReceived', (event: ResponseReceived) => {
      if (event.type !== 'Document') return;
      const { status, statusText } = event.response;
      this.#statuses.set(event.requestId, { code: status, text: statusText });
    });
    channel.on('Network.loadingFailed', (event: LoadingFailed) => {
      if (event.type === 'Document') this.#failures.set(event.requestId, event.errorText);
    });
    channel.on('Page.frameNavigated', ({ frame }: { frame: NavigatedFrame }) => {
      const arrive = (): void => this.#arrived(frame, this.#frames.navigated(frame));
      if (frame.parentId) arrive();
      else this.#afterHistory(arrive);
    });
    channel.on('Page.navigatedWithinDocument', (event: { frameId: string; url: string }) => {
      this.#afterHistory(() => this.#movedWithin(event.frameId, event.url));
    });
    channel.on('Page.lifecycleEvent', (event: Lifecycle) => this.#advanced(event));
    channel.on('Page.frameStoppedLoading', ({ frameId }: { frameId: string }) =>
      this.#stopped(frameId),
    );
  }

  #started({ frameId, url, loaderId, navigationType }: StartedNavigation): void {
    if (/sameDocument/i.test(navigationType) || isFirstDocument(url)) return;
    const isMainFrame = this.#frames.isMain(frameId);
    if (isMainFrame) {
      this.#startedLoader = loaderId;
      this.#startedUrl = url;
    }
    if (isMainFrame && !this.isLoading) {
      this.isLoading = true;
      this.#events.emit('did-start-loading', {});
    }
    this.#events.emit('did-start-navigation', this.#details(frameId, url, false));
    // The request's interception asks for the others, and can hold them back.
    if (isNetworkScheme(url)) return;
    if (!this.mayNavigate(frameId, url)) post(this.#channel, 'Page.stopLoading');
    else if (!isBrowserScheme(url))
      this.#events.emit('external-address', url, this.#frames.get(frameId));
  }

  #arrived(fields: NavigatedFrame, frame: WebFrameMain): void {
    if (isFirstDocument(frame.url)) return;
    const isMainFrame = frame.parent === null;
    const failedUrl = fields.unreachableUrl;
    const status = this.#statuses.get(fields.loaderId) ?? { code: -1, text: '' };
    this.#statuses.delete(fields.loaderId);
    if (isMainFrame) {
      this.requestedUrl = fields.loaderId === this.#startedLoader ? this.#startedUrl : frame.url;
      this.#committedLoader = this.#startedLoader = fields.loaderId;
      this.#committedUrl = this.url = frame.url;
      if (!this.isLoading) {
        this.isLoading = true;
        this.#events.emit('did-start-loading', {});
      }
    }
    if (failedUrl !== undefined) {
      const name = (this.#failures.get(fields.loaderId) ?? 'ERR_FAILED').replace(/^net::/, '');
      this.#failures.delete(fields.loaderId);
      this.#events.emit('did-fail-load', {}, errorNumber(name), name, failedUrl, isMainFrame);
      return;
    }
    const isHttp = /^https?:/.test(frame.url);
    const code = isHttp ? status.code : -1;
    this.#events.emit('did-frame-navigate', {}, frame.url, code, status.text, isMainFrame);
    if (isMainFrame) this.#events.emit('did-navigate', {}, frame.url, code, status.text);
  }

  #movedWithin(frameId: string, url: string): void {
    const frame = this.#frames.get(frameId);
    frame.url = url;
    const isMainFrame = frame.parent === null;
    if (isMainFrame) this.#committedUrl = this.url = url;
    this.#events.emit('did-start-navigation', this.#details(frameId, url, true));
    this.#events.emit('did-navigate-in-page', {}, url, isMainFrame);
  }

  /** The browser's own page about a failure arrives as any other. */
  #advanced({ frameId, loaderId, name }: Lifecycle): void {
    const isMainFrame = this.#frames.isMain(frameId);
    // The empty document that every page begins with reports its own end, too.
    if (isMainFrame && loaderId !== this.#committedLoader) return;
    if (name === 'DOMContentLoaded' && isMainFrame) this.#events.emit('dom-ready', {});
    if (name === 'firstPaint' && isMainFrame) this.#events.emit('first-paint');
    if (name !== 'load') return;
    this.#events.emit('did-frame-finish-load', {}, isMainFrame);
    if (isMainFrame) this.#events.emit('did-finish-load', {});
  }

  #stopped(frameId: string): void {
    if (!this.isLoading || !this.#frames.isMain(frameId)) return;
    // The document before this one may still have been loading.
    const isOver = this.#committedLoader === this.#startedLoader;
    if (!isOver && !this.#failures.has(this.#startedLoader)) return;
    this.isLoading = false;
    this.url = this.#committedUrl;
    this.#failures.clear();
    this.#events.emit('did-stop-loading', {});
  }

  /** `canGoBack` and its like answer at once, so the history must be known before the event. */
  #afterHistory(run: () => void): void {
    const history = this.#channel
      .send<History>('Page.getNavigationHistory')
      .then((known) => (this.history = withoutFirstDocument(known)))
      .catch(() => undefined);
    this.#channel.hold(history.then(run));
  }

  #details(frameId: string, url: string, isSameDocument: boolean): object {
    const frame = this.#frames.get(frameId);
    return {
      url,
      isSameDocument,
      isMainFrame: frame.parent === null,
      frame,
      initiator: frame,
    };
  }
}

type Requested = { frameId: string; url: string; disposition: string };
type ResponseReceived = {
  type: string;
  requestId: string;
  response: { status: number; statusText: string };
};
type LoadingFailed = { type: string; requestId: string; errorText: string };
type NavigatedFrame = {
  id: string;
  parentId?: string;
  loaderId: string;
  url: string;
  unreachableUrl?: string;
};
type Lifecycle = { frameId: string; loaderId: string; name: string };
