import type { PendoRelayPayload } from '@common/support/records';
import { sanitizeRelayPayload } from '@common/support/relay-payload';
import type { WebContents } from 'electron';
import { EventEmitter } from 'node:events';
import { expect, it, vi } from 'vitest';
import { createPendoRelay } from './relay';

class Page extends EventEmitter {
  received: PendoRelayPayload[] = [];
  isDestroyed = () => false;
  send = (_channel: string, payload: PendoRelayPayload) => this.received.push(payload);
}

const event = (surface = 'x') => ({
  eventName: 'desktop_session_started',
  metadata: { surface },
  trigger: 'launch',
});

function createRelay() {
  const [host, other] = [new Page(), new Page()];
  const log = vi.fn();
  // Only what the relay uses.
  const page = (own: Page) => own as unknown as WebContents;
  const relay = createPendoRelay({ getHost: () => page(host), log });
  return { relay, host, log, ready: (own: Page) => relay.hostReady(page(own)), other };
}

it('keeps the last twenty events until the host is there, and again while it reloads', () => {
  const { relay, host, other, ready } = createRelay();
  for (let number = 0; number < 21; number += 1) relay.relay(event(`${number}`));
  expect(ready(other)).toBe(false);
  expect(ready(host)).toBe(true);
  expect(host.received.map(({ metadata }) => metadata.surface)).toEqual(
    Array.from({ length: 20 }, (_, place) => `${place + 1}`),
  );
  host.emit('did-start-navigation', { isMainFrame: true, isSameDocument: true });
  relay.relay(event());
  expect(host.received).toHaveLength(21);
  host.emit('did-start-navigation', { isMainFrame: true, isSameDocument: false });
  relay.relay(event());
  expect([host.received.length, relay.queuedCount()]).toEqual([21, 1]);
});

it('passes on nothing but the events of the app', () => {
  const { relay, log } = createRelay();
  expect(relay.relay({ ...event(), eventName: 'typed_text' })).toBe(false);
  expect(relay.relay({ ...event(), trigger: 'click' })).toBe(false);
  expect(relay.relay(null)).toBe(false);
  expect(log).toHaveBeenCalledTimes(3);

  const many = Object.fromEntries(Array.from({ length: 12 }, (_, place) => [`f${place}`, place]));
  const fieldsOf = (metadata: unknown) => sanitizeRelayPayload({ ...event(), metadata })?.metadata;
  expect(Object.keys(fieldsOf(many) ?? {})).toHaveLength(10);
  expect(fieldsOf({ a: 'x'.repeat(150), b: NaN, c: null, d: {}, e: false })).toEqual({
    a: 'x'.repeat(100),
    e: false,
  });
  expect(fieldsOf(['a'])).toEqual({});
});
