import { messageOf } from '@common/errors/message-of';
import type { PendoRelayPayload } from '@common/support/records';
import { sanitizeRelayPayload } from '@common/support/relay-payload';
import { isRecord } from '@common/values/is-record';
import { sendToPage } from '@main/shared/registration';
import type { WebContents } from 'electron';

export const RELAY_CHANNEL = 'pendo-relay-event';
export const MAX_QUEUED = 20;
const LONGEST_NAME = 60;

interface RelayOptions {
  /** The page of the primary window, which hosts the agent. */
  getHost(): WebContents | null;
  log(message: string, data?: object): void;
}

/** Hands the usage events of all windows to the one page that hosts the analytics agent. */
export function createPendoRelay({ getHost, log }: RelayOptions) {
  const ready = new Set<WebContents>();
  const watched = new WeakSet<WebContents>();
  const waiting: PendoRelayPayload[] = [];

  function readyHost(): WebContents | null {
    const host = getHost();
    return host && !host.isDestroyed() && ready.has(host) ? host : null;
  }

  function deliver(host: WebContents, payload: PendoRelayPayload): boolean {
    try {
      sendToPage(host, RELAY_CHANNEL, payload);
      return true;
    } catch (error) {
      const data = { eventName: payload.eventName, error: messageOf(error) };
      log('Relay delivery failed', data);
      return false;
    }
  }

  /** Whether the event was delivered or waits. */
  function relay(value: unknown): boolean {
    const payload = sanitizeRelayPayload(value);
    if (!payload) {
      log('Relay ignored a payload that is not an allowed event', { eventName: nameOf(value) });
      return false;
    }
    const host = readyHost();
    if (host) return deliver(host, payload);
    if (waiting.length >= MAX_QUEUED) waiting.shift();
    waiting.push(payload);
    const data = { eventName: payload.eventName, queued: waiting.length };
    log('Relay queued an event until the host window is ready', data);
    return true;
  }

  function hostReady(page: WebContents): boolean {
    if (!isHost(page)) return false;
    ready.add(page);
    forgetWhenItLeaves(page);
    const host = readyHost();
    if (host && waiting.length) {
      log('Relay flushing queued events to the host', { count: waiting.length });
      for (const payload of waiting.splice(0)) deliver(host, payload);
    }
    return true;
  }

  /** The next document has an agent of its own to start. */
  function forgetWhenItLeaves(page: WebContents): void {
    if (watched.has(page)) return;
    watched.add(page);
    page.on('did-start-navigation', ({ isMainFrame, isSameDocument }) => {
      if (isMainFrame && !isSameDocument) ready.delete(page);
    });
    page.once('destroyed', () => ready.delete(page));
  }

  const isHost = (page: WebContents): boolean => getHost() === page;

  return { relay, hostReady, isHost, queuedCount: () => waiting.length };
}

function nameOf(value: unknown): string {
  const name = isRecord(value) ? value.eventName : value;
  return typeof name === 'string' ? name.slice(0, LONGEST_NAME) : typeof name;
}
