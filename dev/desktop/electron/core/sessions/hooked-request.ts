import { nextRequestId } from './web-request';
import type { RequestDetails, WebRequest } from './web-request';

export interface ReceivedHead {
  statusCode: number;
  statusMessage: string;
  headers: Record<string, string | string[]>;
}

type Headers = Record<string, string | string[]>;

const toLists = (headers: Headers): Record<string, string[]> =>
  Object.fromEntries(Object.entries(headers).map(([name, value]) => [name, [value].flat()]));

/** Shows a request of the app's own to the hooks of its session, as a page's requests are shown. */
export class HookedRequest {
  readonly #hooks: WebRequest;
  #details: RequestDetails;

  constructor(hooks: WebRequest, url: string, method: string) {
    this.#hooks = hooks;
    this.#details = {
      id: nextRequestId(),
      url,
      method,
      resourceType: 'other',
      referrer: '',
      timestamp: Date.now(),
    };
  }

  /** Answers the headers to send, or where the hooks lead the request instead. */
  async begin(headers: Headers): Promise<{ headers: Headers } | { redirectUrl: string }> {
    const { cancel, redirectURL } = await this.#hooks.ask('onBeforeRequest', this.#details);
    refuseIf(cancel);
    if (redirectURL) return { redirectUrl: redirectURL };
    const requestHeaders = Object.fromEntries(
      Object.entries(headers).map(([name, value]) => [name, String(value)]),
    );
    const details = { ...this.#details, requestHeaders };
    const answer = await this.#hooks.ask('onBeforeSendHeaders', details);
    refuseIf(answer.cancel);
    const sent = answer.requestHeaders ?? headers;
    this.#hooks.tell('onSendHeaders', details);
    return { headers: sent };
  }

  /** Answers the headers as the app shall see them. */
  async receive(
    { statusCode, statusMessage, headers }: ReceivedHead,
    { fromCache = false } = {},
  ): Promise<Headers> {
    this.#details = {
      ...this.#details,
      statusCode,
      statusLine: `HTTP/1.1 ${statusCode} ${statusMessage}`.trimEnd(),
      responseHeaders: toLists(headers),
      fromCache,
    };
    const answer = await this.#hooks.ask('onHeadersReceived', this.#details);
    refuseIf(answer.cancel);
    const seen = answer.responseHeaders ?? headers;
    this.#details.responseHeaders = toLists(seen);
    return seen;
  }

  start(): void {
    this.#hooks.tell('onResponseStarted', this.#details);
  }

  redirect(redirectURL: string): void {
    this.#hooks.tell('onBeforeRedirect', { ...this.#details, redirectURL });
  }

  complete(): void {
    this.#hooks.tell('onCompleted', this.#details);
  }

  fail({ message }: Error): void {
    this.#hooks.tell('onErrorOccurred', { ...this.#details, error: message });
  }
}

function refuseIf(cancel: boolean | undefined): void {
  if (cancel) throw new Error('net::ERR_BLOCKED_BY_CLIENT');
}
