import { post, TargetGone } from '../channel';
import type { PageChannel } from '../channel';
import type { Frames } from './frames';
import { Initiators } from './initiators';
import type { Navigation } from './navigation';
import { nextRequestId } from '../sessions/web-request';
import type { RequestAnswer, RequestDetails, WebRequest } from '../sessions/web-request';

interface Request {
  /** Without its "#" and what follows, which stays in the browser. */
  url: string;
  urlFragment?: string;
  method: string;
  headers: Record<string, string>;
}

interface Header {
  name: string;
  value: string;
}

interface Paused {
  requestId: string;
  networkId?: string;
  redirectedRequestId?: string;
  frameId: string;
  resourceType: string;
  request: Request;
  responseStatusCode?: number;
  responseStatusText?: string;
  responseErrorReason?: string;
  responseHeaders?: Header[];
}

interface Sent {
  requestId: string;
  frameId?: string;
  type: string;
  request: Request;
}

interface Response {
  url: string;
  status: number;
  statusText: string;
  headers: Record<string, string>;
  fromDiskCache?: boolean;
}

const electronTypes: Record<string, string> = {
  Stylesheet: 'stylesheet',
  Script: 'script',
  Image: 'image',
  Font: 'font',
  Media: 'media',
  XHR: 'xhr',
  Fetch: 'xhr',
  EventSource: 'xhr',
  Ping: 'ping',
  CSPViolationReport: 'cspReport',
  WebSocket: 'webSocket',
};

const toEntries = (headers: Record<string, string | string[]>): Header[] =>
  Object.entries(headers).flatMap(([name, value]) =>
    [value].flat().map((single) => ({ name, value: single })),
  );

function toLists(entries: Header[]): Record<string, string[]> {
  const lists: Record<string, string[]> = {};
  for (const { name, value } of entries) (lists[name] ??= []).push(...value.split('\n'));
  return lists;
}

/** What the browser has already acted on when it hands over an answer's body. */
const doneWith = new Set(['content-encoding', 'content-length', 'transfer-encoding', 'set-cookie']);

/** Downloads come as documents, too, and may be large; a redirect has nothing to read. */
function isPage(headers: Header[]): boolean {
  const valueOf = (wanted: string): string =>
    headers.find(({ name }) => name.toLowerCase() === wanted)?.value ?? '';
  return (
    valueOf('content-type').startsWith('text/html') &&
    !valueOf('content-disposition').startsWith('attachment') &&
    !valueOf('location')
  );
}

/** Lets the app and its session's hooks see, change and refuse what a page requests. */
export class PageRequests {
  readonly #channel: PageChannel;
  readonly #frames: Frames;
  readonly #initiators: Initiators;
  readonly #navigation: Navigation;
  readonly #hooks: WebRequest;
  readonly #page: Electron.WebContents;
  /** Stops following the session's hooks. */
  readonly end: () => void;
  readonly #sent = new Map<string, { details: RequestDetails; response?: Response }>();

  constructor(options: {
    channel: PageChannel;
    frames: Frames;
    navigation: Navigation;
    hooks: WebRequest;
    page: Electron.WebContents;
  }) {
    this.#channel = options.channel;
    this.#frames = options.frames;
    this.#initiators = new Initiators(options.channel, options.frames);
    this.#navigation = options.navigation;
    this.#hooks = options.hooks;
    this.#page = options.page;
    this.#channel.on('Fetch.requestPaused', (paused: Paused) => {
      this.#decide(paused).catch((error: unknown) => {
        // The page left before its answer was read.
        if (!(error instanceof TargetGone)) throw error;
      });
    });
    this.#observe();
    this.intercept();
    this.end = this.#hooks.onChange(() => this.intercept());
  }

  /** A page's own document is always intercepted: the app may refuse to let it go elsewhere. */
  intercept(): void {
    const patterns: object[] = [{ urlPattern: '*', resourceType: 'Document' }];
    if (this.#hooks.has('onBeforeRequest') || this.#hooks.has('onBeforeSendHeaders'))
      patterns.push({ urlPattern: 'http*' });
    if (this.#hooks.has('onHeadersReceived'))
      patterns.push({ urlPattern: 'http*', requestStage: 'Response' });
    post(this.#channel, 'Fetch.enable', { patterns });
  }

  async #decide(paused: Paused): Promise<void> {
    const { requestId } = paused;
    const answered = paused.responseStatusCode !== undefined || paused.responseErrorReason;
    if (answered) return this.#answerResponse(paused);
    if (paused.resourceType === 'Document' && !this.#mayGo(paused)) {
      return post(this.#channel, 'Fetch.failRequest', { requestId, errorReason: 'Aborted' });
    }
    const details = this.#details(paused.resourceType, paused.frameId, paused.request);
    const first = await this.#hooks.ask('onBeforeRequest', details);
    if (first.cancel) {
      return post(this.#channel, 'Fetch.failRequest', {
        requestId,
        errorReason: 'BlockedByClient',
      });
    }
    if (first.redirectURL) return this.#redirect(requestId, first.redirectURL);
    const headers = { ...paused.request.headers };
    const second = await this.#hooks.ask('onBeforeSendHeaders', {
      ...details,
      requestHeaders: headers,
    });
    if (second.cancel) {
      return post(this.#channel, 'Fetch.failRequest', {
        requestId,
        errorReason: 'BlockedByClient',
      });
    }
    // A document that comes sooner would miss its scripts, and we its events.
    await this.#navigation.prepared;
    post(this.#channel, 'Fetch.continueRequest', {
      requestId,
      ...(second.requestHeaders && { headers: toEntries(second.requestHeaders) }),
    });
  }

  #mayGo({ frameId, request, redirectedRequestId }: Paused): boolean {
    const url = request.url + (request.urlFragment ?? '');
    return redirectedRequestId
      ? this.#navigation.mayRedirect(frameId, url)
      : this.#navigation.mayNavigate(frameId, url);
  }

  #redirect(requestId: string, location: string): void {
    post(this.#channel, 'Fetch.fulfillRequest', {
      requestId,
      responseCode: 307,
      responseHeaders: [{ name: 'Location', value: location }],
    });
  }

  async #answerResponse(paused: Paused): Promise<void> {
    const { requestId, responseHeaders = [], responseStatusCode: statusCode = 0 } = paused;
    let answer: RequestAnswer = {};
    if (!paused.responseErrorReason) {
      answer = await this.#hooks.ask('onHeadersReceived', {
        ...this.#details(paused.resourceType, paused.frameId, paused.request),
        responseHeaders: toLists(responseHeaders),
        statusCode,
        statusLine: `HTTP/1.1 ${statusCode} ${paused.responseStatusText ?? ''}`.trimEnd(),
      });
    }
    if (answer.cancel) {
      return post(this.#channel, 'Fetch.failRequest', {
        requestId,
        errorReason: 'BlockedByClient',
      });
    }
    const changed = answer.responseHeaders && {
      responseCode: Number(/^\S+ (\d{3})/.exec(answer.statusLine ?? '')?.[1] ?? statusCode),
      responseHeaders: toEntries(answer.responseHeaders),
    };
    if (changed && paused.resourceType === 'Document' && isPage(responseHeaders))
      return this.#replaceHead(requestId, changed);
    post(this.#channel, 'Fetch.continueResponse', { requestId, ...changed });
  }

  /**
   * The browser has read a document's policies before we hear of its answer. A new head counts only
   * with an answer that is new as a whole.
   */
  async #replaceHead(
    requestId: string,
    head: { responseCode: number; responseHeaders: Header[] },
  ): Promise<void> {
    const { body, base64Encoded } = await this.#channel.send<{
      body: string;
      base64Encoded: boolean;
    }>('Fetch.getResponseBody', { requestId });
    post(this.#channel, 'Fetch.fulfillRequest', {
      requestId,
      responseCode: head.responseCode,
      responseHeaders: head.responseHeaders.filter(({ name }) => !doneWith.has(name.toLowerCase())),
      body: base64Encoded ? body : Buffer.from(body).toString('base64'),
    });
  }

  #observe(): void {
    const { on } = this.#channel;
    const channel = { on: on.bind(this.#channel) };
    channel.on('Network.requestWillBeSent', (sent: Sent & { redirectResponse?: Response }) => {
      const earlier = this.#sent.get(sent.requestId);
      if (earlier && sent.redirectResponse) {
        this.#hooks.tell('onBeforeRedirect', {
          ...this.#withResponse(earlier.details, sent.redirectResponse),
          redirectURL: sent.request.url,
        });
      }
      const details = this.#details(sent.type, sent.frameId, sent.request);
      this.#sent.set(sent.requestId, { details });
      this.#hooks.tell('onSendHeaders', { ...details, requestHeaders: sent.request.headers });
    });
    channel.on('Network.responseReceived', (event: { requestId: string; response: Response }) => {
      const request = this.#sent.get(event.requestId);
      if (!request) return;
      request.response = event.response;
      this.#hooks.tell('onResponseStarted', this.#withResponse(request.details, event.response));
    });
    channel.on('Network.loadingFinished', ({ requestId }: { requestId: string }) => {
      const request = this.#sent.get(requestId);
      this.#sent.delete(requestId);
      if (!request?.response) return;
      this.#hooks.tell('onCompleted', this.#withResponse(request.details, request.response));
    });
    channel.on('Network.loadingFailed', (event: { requestId: string; errorText: string }) => {
      const request = this.#sent.get(event.requestId);
      this.#sent.delete(event.requestId);
      if (!request) return;
      this.#hooks.tell('onErrorOccurred', { ...request.details, error: event.errorText });
    });
  }

  #withResponse(details: RequestDetails, response: Response): RequestDetails {
    return {
      ...details,
      statusCode: response.status,
      statusLine: `HTTP/1.1 ${response.status} ${response.statusText}`.trimEnd(),
      responseHeaders: toLists(toEntries(response.headers)),
      fromCache: response.fromDiskCache ?? false,
    };
  }

  #details(type: string, frameId: string | undefined, request: Request): RequestDetails {
    const frame = frameId ? this.#frames.get(frameId) : this.#frames.main;
    const documentType = frame.parent ? 'subFrame' : 'mainFrame';
    return {
      id: nextRequestId(),
      url: request.url,
      method: request.method,
      resourceType: type === 'Document' ? documentType : (electronTypes[type] ?? 'other'),
      referrer: request.headers['Referer'] ?? '',
      timestamp: Date.now(),
      webContentsId: this.#page.id,
      webContents: this.#page,
      frame,
      initiatorOrigin: this.#initiators.of(frame, type === 'Document'),
    };
  }
}
