import { CONTENT_POLICY } from '@common/content-policy';
import { addRequestHook } from './request-hooks';
import type { BrowserWindow, Session } from 'electron';

const limited = new WeakSet<Session>();

/** Lets the app's own pages load only what the content policy names. */
export function setupWindowCSP(window: BrowserWindow): void {
  const { session } = window.webContents;
  if (limited.has(session)) return;
  limited.add(session);
  addRequestHook(session, 'onHeadersReceived', {
    // A policy belongs to documents; what they load passes untouched.
    filter: { urls: ['file:///*', 'http://localhost/*'], types: ['mainFrame', 'subFrame'] },
    run: ({ responseHeaders }) => ({
      responseHeaders: {
        ...withoutHeader(responseHeaders, 'content-security-policy'),
        'Content-Security-Policy': [CONTENT_POLICY],
      },
    }),
  });
}

function withoutHeader(
  headers: Record<string, string[]> | undefined,
  name: string,
): Record<string, string[]> {
  const others = Object.entries(headers ?? {}).filter(([key]) => key.toLowerCase() !== name);
  return Object.fromEntries(others);
}
