import { ChannelEvents } from './channel';
import type { PageChannel } from './channel';

/**
 * A page without a browser: an empty document that arrives wherever it is sent. It raises what
 * Chromium would raise, so that the order of the events is the same in unit tests.
 */
export class BlankChannel implements PageChannel {
  readonly #events = new ChannelEvents();
  readonly #entries: { id: number; url: string; title: string }[] = [];
  readonly #onClose: () => void;
  #current = -1;
  #loader = 0;

  constructor(onClose: () => void) {
    this.#onClose = onClose;
  }

  on<Params>(event: string, listener: (params: Params) => void): () => void {
    return this.#events.add(event, listener);
  }

  close(): void {
    this.#onClose();
  }

  async send<Result>(method: string, params: object = {}): Promise<Result> {
    return (await Promise.resolve(this.#answer(method, params))) as Result;
  }

  #answer(method: string, params: object): unknown {
    switch (method) {
      case 'Page.navigate': {
        const { url } = params as { url: string };
        this.#entries.splice(this.#current + 1);
        this.#entries.push({ id: this.#entries.length, url, title: '' });
        this.#current = this.#entries.length - 1;
        return this.#load('differentDocument');
      }
      case 'Page.reload':
        return this.#load('reload');
      case 'Page.navigateToHistoryEntry':
        this.#current = (params as { entryId: number }).entryId;
        return this.#load('historyDifferentDocument');
      case 'Page.getNavigationHistory':
        return { currentIndex: this.#current, entries: this.#entries };
      case 'Page.close':
        this.close();
        return {};
      case 'Runtime.evaluate':
      case 'Runtime.callFunctionOn':
        return { result: { type: 'undefined' } };
      case 'Browser.getWindowForTarget':
        return { windowId: 0 };
      default:
        return {};
    }
  }

  #load(navigationType: string): object {
    const url = this.#entries[this.#current]?.url ?? 'about:blank';
    const loaderId = String(++this.#loader);
    const frameId = 'main';
    const raise = (event: string, fields: object): void =>
      this.#events.raise(event, { frameId, loaderId, ...fields });
    raise('Page.frameStartedNavigating', { url, navigationType });
    raise('Page.frameNavigated', { frame: { id: frameId, loaderId, url } });
    raise('Page.lifecycleEvent', { name: 'DOMContentLoaded' });
    raise('Page.lifecycleEvent', { name: 'firstPaint' });
    raise('Page.lifecycleEvent', { name: 'load' });
    raise('Page.frameStoppedLoading', {});
    return { frameId, loaderId };
  }
}
