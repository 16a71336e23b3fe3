import type { AccountRecord } from '@common/accounts/records';
import { messageOf } from '@common/errors/message-of';
import { loggableUrl } from '@common/logging/loggable-url';
import type {
  ApiReply,
  ApiRequest,
  ApiResponseInfo,
  ApiResult,
  HeaderValue,
} from '@common/requests/records';
import { isWebPage } from '@common/requests/is-web-page';
import { pageBridge } from '@shared/page/page-bridge';
import { goesWithoutAccount, isSameOrigin, joinToEndpoint, withQuery } from './api-address';
import { ApiError } from './api-error';
import { requestBodyOf, type ApiData } from './request-body';

const LONGEST_ERROR_BODY = 2000;

/** One account that every request of a client goes to, whatever the page's current account is. */
interface AccountPin {
  readonly uuid: string;
  readonly apiEndPoint: string;
  readonly origin: string;
  readonly accessToken: string | null;
}

interface RequestOptions {
  headers?: Record<string, HeaderValue>;
  /** "reload" doesn't read the cache. */
  cache?: RequestCache;
  timeoutMs?: number;
}

interface ApiCall {
  /** A full address, or a path below the account's API endpoint. */
  url: string;
  method: string;
  data?: ApiData;
  inOpts?: RequestOptions | null;
  /** Whether a failure also shows on the page's console. */
  showError?: boolean;
  pinned?: AccountPin | null;
}

type Target = Pick<AccountPin, 'uuid' | 'apiEndPoint' | 'accessToken'>;

type SendData = <Answer = unknown>(
  url: string,
  data?: ApiData,
  inOpts?: RequestOptions | null,
  showError?: boolean,
) => Promise<ApiResult<Answer | null>>;

type ApiMethods = Record<'get' | 'put' | 'post' | 'patch' | 'delete', SendData>;

/** A client that stays with one account. */
export interface AccountClient extends ApiMethods {
  readonly account: AccountPin;
}

async function request<Answer = unknown>({
  url: address,
  method: anyCaseMethod,
  data,
  inOpts,
  showError = true,
  pinned = null,
}: ApiCall): Promise<ApiResult<Answer | null>> {
  const target = pinned ?? currentTarget();
  const method = anyCaseMethod.toUpperCase();
  const joined = joinToEndpoint(address, target?.apiEndPoint ?? null);
  if (pinned && !isSameOrigin(joined, pinned.origin)) {
    const message = `Refusing to send a request for account ${pinned.uuid} to another host`;
    throw new ApiError(message, { notSent: true });
  }
  const url = method === 'GET' && data ? withQuery(joined, data) : joined;
  const shownUrl = loggableUrl(url);
  const logger = window.__API_LOGGER__;
  void logger?.debug('API', `${method} ${shownUrl}`, { method, url: shownUrl, hasData: !!data });

  try {
    const send = pageBridge().apiRequest;
    if (!send) {
      throw new ApiError('API transport unavailable — apiRequest is not exposed on this window');
    }
    const body = await requestBodyOf(method === 'GET' ? null : data);
    const reply = await send({
      ...accountFields(url, target),
      url,
      method,
      headers: headersFor(inOpts?.headers, body.kind === 'form'),
      body,
      cache: inOpts?.cache === 'reload' ? 'reload' : undefined,
      timeoutMs: Number.isFinite(inOpts?.timeoutMs) ? inOpts?.timeoutMs : undefined,
    });
    const result = resultOf<Answer>(reply, method);
    void logger?.debug('API', `${method} ${shownUrl} succeeded`, { status: reply.status });
    return result;
  } catch (error) {
    if (error instanceof ApiError && error.response) {
      reportRefusal(error, { method, url: shownUrl, accountUuid: target?.uuid ?? null });
    }
    const message = messageOf(error);
    const data = { url: shownUrl, error: String(error) };
    void logger?.error('API', `${method} request error: ${message}`, data);
    if (showError) console.error('API Error:', { url: shownUrl, status: statusOf(error), message });
    throw error;
  }
}

function currentTarget(): Target | null {
  const current = window.__API_ACCOUNT_STORE__?.currentAccount;
  if (!current) return null;
  return {
    uuid: current.uuid,
    apiEndPoint: current.account?.installation?.apiEndPoint ?? '',
    accessToken: current.account?.access_token ?? null,
  };
}

/** The token of older versions goes to the account's own site alone. */
function accountFields(url: string, target: Target | null): Partial<ApiRequest> {
  if (!target || goesWithoutAccount(url)) return { accountUuid: null, bearer: null };
  const isOwnSite = isSameOrigin(url, target.apiEndPoint);
  return { accountUuid: target.uuid, bearer: isOwnSite ? target.accessToken : null };
}

function headersFor(given: RequestOptions['headers'], isForm: boolean): ApiRequest['headers'] {
  const own = Object.entries(given ?? {}).filter(
    ([name]) => isForm || name.toLowerCase() !== 'content-type',
  );
  return {
    'X-Set-WWW-Authenticate': 'false',
    ...Object.fromEntries(own),
    ...(isForm ? null : { 'Content-Type': 'application/json' }),
    'LV-Timer': 'true',
  };
}

function resultOf<Answer>(reply: ApiReply, method: string): ApiResult<Answer | null> {
  if (reply.error && reply.status === 0) {
    const { maybeSaved, notSent, timedOut } = reply;
    throw new ApiError(reply.error, {
      ...(maybeSaved && { maybeSaved }),
      ...(notSent && { notSent }),
      ...(timedOut && { timedOut }),
    });
  }
  const xhr = responseInfoOf(reply);
  if (!xhr.ok) {
    throw new ApiError(`HTTP ${reply.status}: ${reply.statusText}`, {
      status: reply.status,
      response: xhr,
      body: typeof reply.body === 'string' ? reply.body.slice(0, LONGEST_ERROR_BODY) : '',
    });
  }
  if (method !== 'GET' && isWebPage(reply.body)) {
    throw new ApiError('A web page came in place of the answer', { maybeSaved: true });
  }
  const id = method === 'POST' ? Number.parseInt(xhr.getResponseHeader('id') ?? '', 10) || 0 : 0;
  return { response: parsedBody<Answer>(reply, xhr), xhr, id, text: reply.body };
}

function responseInfoOf({ status, statusText, headers }: ApiReply): ApiResponseInfo {
  const get = (name: string) => headers[name.toLowerCase()] ?? null;
  return {
    status,
    statusText,
    ok: status >= 200 && status < 300,
    headers: { get, has: (name) => get(name) !== null },
    getResponseHeader: get,
  };
}

/** Callers name the shape that they expect, and read what they use of it with care. */
function parsedBody<Answer>({ body }: ApiReply, { headers }: ApiResponseInfo): Answer | null {
  const isJson = headers.get('content-type')?.includes('application/json');
  if (!isJson || !body || headers.get('content-length') === '0') return null;
  try {
    return JSON.parse(body) as Answer;
  } catch {
    return null;
  }
}

function reportRefusal(
  { response, status }: ApiError,
  { method, url, accountUuid }: { method: string; url: string; accountUuid: string | null },
): void {
  const logger = window.__API_LOGGER__;
  if (status === 401) {
    console.error(`API 401 Unauthorized: ${method} ${url}`);
    void logger?.error('API-Auth', `401 Unauthorized: ${url}`, { method, accountUuid });
  } else {
    const data = { status, statusText: response?.statusText };
    void logger?.error('API', `${method} ${url} failed`, data);
  }
}

function statusOf(error: unknown): number | undefined {
  return error instanceof ApiError ? error.status : undefined;
}

function methodsFor(pinned: AccountPin | null): ApiMethods {
  const sendBy =
    (method: string): SendData =>
    (url, data, inOpts, showError) =>
      request({ url, method, data, inOpts, showError, pinned });
  return {
    get: sendBy('GET'),
    put: sendBy('PUT'),
    post: sendBy('POST'),
    patch: sendBy('PATCH'),
    delete: sendBy('DELETE'),
  };
}

/** A client that stays with this account, also when the page's current account changes. */
function forAccount(record: Pick<AccountRecord, 'uuid' | 'account'> | null): AccountClient {
  const uuid = record?.uuid;
  const apiEndPoint = record?.account?.installation?.apiEndPoint;
  if (!uuid || typeof apiEndPoint !== 'string' || !apiEndPoint) {
    throw new Error('Cannot pin requests to an account without a uuid and an API endpoint');
  }
  if (!URL.canParse(apiEndPoint)) {
    throw new Error('Cannot pin requests to an account whose API endpoint is not a URL');
  }
  const account: AccountPin = Object.freeze({
    uuid,
    apiEndPoint,
    origin: new URL(apiEndPoint).origin,
    accessToken: record.account.access_token ?? null,
  });
  return Object.freeze({ account, ...methodsFor(account) });
}

/** The page's road to the service, by way of the main process and the account's own session. */
export const apiClient = { request, ...methodsFor(null), forAccount };
