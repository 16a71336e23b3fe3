import { ClientRequest } from './client-request';
import type { RequestOptions } from './client-request';
import { isOffline } from '../connection';
import { fetchInSession } from './net-fetch';
import { Session } from './session';

/** Requests with a session's cookies and Chromium's error texts, as Electron's `net`. */
export const net = {
  request: (options: RequestOptions | string): ClientRequest => new ClientRequest(options),
  fetch: (input: string | Request, options?: RequestInit): Promise<Response> =>
    fetchInSession(Session.defaultSession, input, options),
  isOnline: (): boolean => !isOffline(),
  get online(): boolean {
    return !isOffline();
  },
};
