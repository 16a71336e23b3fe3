export interface FormField {
  name: string;
  value: string;
}

export interface FormFile {
  name: string;
  filename: string;
  type: string;
  data: Uint8Array;
}

export type ApiRequestBody =
  | { kind: 'none' }
  | { kind: 'json'; text: string }
  | { kind: 'form'; fields: FormField[]; files: FormFile[] };

export type HeaderValue = string | number | boolean | null | undefined;

/** A page's request to the service, sent by the main process in the account's session. */
export interface ApiRequest {
  /** Without an account the request goes in the default session. */
  accountUuid?: string | null;
  url: string;
  method?: string;
  /** Values are sent as text; an empty value isn't sent. */
  headers?: Record<string, HeaderValue>;
  body?: ApiRequestBody;
  /** Used only when the account's session has no session cookie. */
  bearer?: string | null;
  /** "reload" skips reading the cache; the answer is still stored. */
  cache?: 'reload';
  timeoutMs?: number;
}

export interface ApiReply {
  /** 0: no answer. */
  status: number;
  statusText: string;
  /** By lower-case name. */
  headers: Record<string, string>;
  body: string;
  /** Only without an answer. */
  error?: string;
  timedOut?: true;
  /** For a write without an answer, exactly one of these is true. */
  maybeSaved?: boolean;
  notSent?: boolean;
}

/** The answer's outside, as the page client gives it to callers. */
export interface ApiResponseInfo {
  status: number;
  statusText: string;
  ok: boolean;
  /** Names match in any letter case. */
  headers: { get(name: string): string | null; has(name: string): boolean };
  getResponseHeader(name: string): string | null;
}

/** What a page's API client answers. */
export interface ApiResult<T = unknown> {
  /** Parsed JSON, or null. */
  response: T;
  xhr: ApiResponseInfo;
  /** The new item's id after a POST, else 0. */
  id: number;
  text: string;
}

/** What the app can say about a request that failed. */
export interface ApiErrorDetails {
  status?: number;
  body?: string;
  maybeSaved?: boolean;
  notSent?: boolean;
  timedOut?: boolean;
}
