import { ChannelEvents } from '../channel';
import { urlPattern } from './url-pattern';

let lastRequest = 0;

export const nextRequestId = (): number => ++lastRequest;

export type RequestEvent =
  | 'onBeforeRequest'
  | 'onBeforeSendHeaders'
  | 'onSendHeaders'
  | 'onHeadersReceived'
  | 'onResponseStarted'
  | 'onBeforeRedirect'
  | 'onCompleted'
  | 'onErrorOccurred';

export interface RequestDetails {
  id: number;
  url: string;
  method: string;
  resourceType: string;
  referrer: string;
  timestamp: number;
  webContentsId?: number;
  webContents?: Electron.WebContents;
  frame?: unknown;
  /** Who asked; absent when the app did. */
  initiatorOrigin?: string;
  requestHeaders?: Record<string, string>;
  responseHeaders?: Record<string, string[]>;
  statusCode?: number;
  statusLine?: string;
  fromCache?: boolean;
  error?: string;
  redirectURL?: string;
}

export interface RequestAnswer {
  cancel?: boolean;
  redirectURL?: string;
  requestHeaders?: Record<string, string | string[]>;
  responseHeaders?: Record<string, string | string[]>;
  statusLine?: string;
}

type Listener = (details: RequestDetails, answer: (response: RequestAnswer) => void) => void;

interface Filter {
  urls: string[];
  excludeUrls?: string[];
  types?: string[];
}

interface Hook {
  filter: Filter;
  listener: Listener;
}

const resourceTypes = new Set([
  'mainFrame',
  'subFrame',
  'stylesheet',
  'script',
  'image',
  'font',
  'object',
  'xhr',
  'ping',
  'cspReport',
  'media',
  'webSocket',
]);

export function matchesFilter(filter: Filter, url: string, resourceType: string): boolean {
  if (filter.types && !filter.types.includes(resourceType)) return false;
  if (!URL.canParse(url)) return false;
  const address = new URL(url);
  const { urls, excludeUrls = [] } = filter;
  const isTaken = (pattern: string): boolean => urlPattern(pattern)(address);
  return !excludeUrls.some(isTaken) && (urls.length === 0 || urls.some(isTaken));
}

/** An app that listens to nothing by mistake hears of it at once. */
function checkFilter({ urls, excludeUrls = [], types = [] }: Filter): void {
  if (!Array.isArray(urls)) throw new TypeError('Must pass a filter with "urls"');
  for (const pattern of [...urls, ...excludeUrls]) urlPattern(pattern);
  const unknown = types.find((type) => !resourceTypes.has(type));
  if (unknown !== undefined) throw new TypeError(`Invalid type ${unknown}`);
}

/** The request hooks of a session: one listener an event, and the last one set is the one. */
export class WebRequest {
  readonly #hooks = new Map<RequestEvent, Hook>();
  readonly #changes = new ChannelEvents();

  onBeforeRequest(filter: Filter | Listener | null, listener?: Listener | null): void {
    this.#set('onBeforeRequest', filter, listener);
  }

  onBeforeSendHeaders(filter: Filter | Listener | null, listener?: Listener | null): void {
    this.#set('onBeforeSendHeaders', filter, listener);
  }

  onSendHeaders(filter: Filter | Listener | null, listener?: Listener | null): void {
    this.#set('onSendHeaders', filter, listener);
  }

  onHeadersReceived(filter: Filter | Listener | null, listener?: Listener | null): void {
    this.#set('onHeadersReceived', filter, listener);
  }

  onResponseStarted(filter: Filter | Listener | null, listener?: Listener | null): void {
    this.#set('onResponseStarted', filter, listener);
  }

  onBeforeRedirect(filter: Filter | Listener | null, listener?: Listener | null): void {
    this.#set('onBeforeRedirect', filter, listener);
  }

  onCompleted(filter: Filter | Listener | null, listener?: Listener | null): void {
    this.#set('onCompleted', filter, listener);
  }

  onErrorOccurred(filter: Filter | Listener | null, listener?: Listener | null): void {
    this.#set('onErrorOccurred', filter, listener);
  }

  has(event: RequestEvent): boolean {
    return this.#hooks.has(event);
  }

  /** Pages intercept only what somebody listens to, so they ask again when that changes. */
  onChange(listener: () => void): () => void {
    return this.#changes.add('change', listener);
  }

  tell(event: RequestEvent, details: RequestDetails): void {
    this.#hookFor(event, details)?.listener(details, () => undefined);
  }

  ask(event: RequestEvent, details: RequestDetails): Promise<RequestAnswer> {
    const hook = this.#hookFor(event, details);
    if (!hook) return Promise.resolve({});
    return new Promise((resolve) => hook.listener(details, (answer) => resolve(answer ?? {})));
  }

  #hookFor(event: RequestEvent, { url, resourceType }: RequestDetails): Hook | undefined {
    const hook = this.#hooks.get(event);
    return hook && matchesFilter(hook.filter, url, resourceType) ? hook : undefined;
  }

  #set(event: RequestEvent, first: Filter | Listener | null, second?: Listener | null): void {
    const listener = typeof first === 'function' ? first : second;
    const filter = typeof first === 'function' || !first ? { urls: [] } : first;
    checkFilter(filter);
    if (listener) this.#hooks.set(event, { filter, listener });
    else this.#hooks.delete(event);
    this.#changes.raise('change', undefined);
  }
}
