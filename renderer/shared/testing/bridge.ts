import type { ArgsOf } from '@common/bridge/by-channel';
import type { Transport } from '@common/bridge/create';
import { createPageBridge, type PageBridge } from '@common/bridge/page-bridge';
import { createTabWindowBridge, type TabWindowBridge } from '@common/bridge/tab-window-bridge';
import type { EventChannel, WireEvents } from '@common/bridge/wire';
import type { Platform } from '@common/shell/records';
import { vi, type MockedObject } from 'vitest';

type Overrides<Bridge> = {
  [Name in keyof Bridge]?: Bridge[Name] extends (...args: never[]) => unknown
    ? Bridge[Name]
    : Partial<Bridge[Name]>;
};

export interface TestBridge<Bridge> {
  /** Also the page's `window.desktop`. Its functions are recorded; a request answers undefined. */
  desktop: MockedObject<Bridge>;
  /** Everything that went to the main process, as it travelled. */
  sent: { channel: string; args: unknown[] }[];
  /** Delivers a message of the main process to the page's listeners. */
  emit<Channel extends EventChannel>(
    channel: Channel,
    ...payload: ArgsOf<WireEvents, Channel>
  ): void;
}

/** The bridge of a page under test. Operations that the test cares about are given by name. */
export function createTestBridge(overrides: Overrides<PageBridge> = {}): TestBridge<PageBridge> {
  return createBridge(createPageBridge, overrides);
}

/** As `createTestBridge`, with the smaller bridge of the tab strip's page. */
export function createTabWindowTestBridge(
  overrides: Overrides<TabWindowBridge> = {},
): TestBridge<TabWindowBridge> {
  return createBridge(createTabWindowBridge, overrides);
}

function createBridge<Bridge extends object>(
  create: (transport: Transport, platform: Platform) => Bridge,
  overrides: Overrides<Bridge>,
): TestBridge<Bridge> {
  const sent: TestBridge<Bridge>['sent'] = [];
  const listeners = new Map<string, Set<(payload: unknown) => void>>();

  const transport: Transport = {
    pathOf: () => null,
    send: (channel, ...args) => void sent.push({ channel, args }),
    async request(channel, ...args) {
      sent.push({ channel, args });
    },
    listen(channel, listener) {
      const own = listeners.get(channel) ?? new Set();
      listeners.set(channel, own.add(listener));
      return () => own.delete(listener);
    },
    removeAllListeners: (channel) => listeners.get(channel)?.clear(),
  };

  // Every function is replaced by one that records, which `MockedObject` says and this can't show.
  const desktop = recorded(create(transport, 'linux'), overrides) as MockedObject<Bridge>;
  vi.stubGlobal('desktop', desktop);

  return {
    desktop,
    sent,
    emit(channel, ...payload) {
      for (const listener of [...(listeners.get(channel) ?? [])]) listener(payload[0]);
    },
  };
}

function recorded(members: object, overrides: object): object {
  const replaced = new Map<string, unknown>(Object.entries(overrides));
  return Object.fromEntries(
    Object.entries(members).map(([name, member]: [string, unknown]) => {
      const own = replaced.get(name);
      if (typeof member === 'function') return [name, vi.fn((own ?? member) as () => unknown)];
      if (typeof member === 'object' && member) return [name, recorded(member, own ?? {})];
      return [name, own ?? member];
    }),
  );
}
