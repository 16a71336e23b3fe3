import type {
  AnyMessage,
  AnyRequest,
  AnySubscription,
  Operation,
  Operations,
  PageSide,
  PageTools,
  SenderContext,
} from './operation';
import type { Port } from './port';

type Listener = (payload: unknown) => void;

/** How messages travel between a page and the main process. */
export interface Transport extends PageTools {
  send(channel: string, ...args: unknown[]): void;
  request(channel: string, ...args: unknown[]): Promise<unknown>;
  /** Adds a listener and gives the function that removes it. */
  listen(channel: string, listener: Listener): () => void;
  removeAllListeners(channel: string): void;
}

type Call = (...args: unknown[]) => unknown;

function messageCall({ channel, convert }: AnyMessage, transport: Transport): Call {
  return (...args) => {
    const sent: unknown[] | null = convert ? convert(args) : args;
    if (sent) transport.send(channel, ...sent);
  };
}

function requestCall({ channel, convert }: AnyRequest, transport: Transport): Call {
  return async (...args) => {
    const sent: unknown[] | Promise<unknown[]> = convert ? convert(args, transport) : args;
    // Only a conversion that reads files waits: the others must not lose their place in the order.
    return transport.request(channel, ...(sent instanceof Promise ? await sent : sent));
  };
}

function subscriptionCall(subscription: AnySubscription, transport: Transport): Call {
  const { channel, delivery, ends, waits } = subscription;
  const takeEarly = waits ? collect(channel, transport) : () => [];
  return (given) => {
    const callback = given as Call;
    const deliver: Listener = (payload) => {
      if (delivery === 'nothing') callback();
      else if (delivery === 'payload') callback(payload);
      else callback({ channel } satisfies SenderContext, payload);
    };
    const end = transport.listen(channel, deliver);
    takeEarly().forEach(deliver);
    return ends ? end : undefined;
  };
}

/** Keeps what comes on the channel until it is taken for the first time. */
function collect(channel: string, transport: Transport): () => unknown[] {
  const payloads: unknown[] = [];
  const end = transport.listen(channel, (payload) => payloads.push(payload));
  return () => {
    end();
    return payloads.splice(0);
  };
}

function call(operation: Operation, transport: Transport): Call {
  if (operation.kind === 'message') return messageCall(operation, transport);
  if (operation.kind === 'request') return requestCall(operation, transport);
  return subscriptionCall(operation, transport);
}

/** The functions behind a table's names. */
export function createPageSide<Table extends Operations>(
  table: Table,
  transport: Transport,
): PageSide<Table> {
  const entries = Object.entries(table).map(([name, operation]) => [
    name,
    call(operation, transport),
  ]);
  // Each function does what its entry declares; the compiler can't follow that through the loop.
  return Object.fromEntries(entries) as PageSide<Table>;
}

function channelSet(operations: readonly Operation[], kind: Operation['kind']): string[] {
  return operations.filter((operation) => operation.kind === kind).map(({ channel }) => channel);
}

/**
 * The raw channels of a page. Only those of its ports and of the given operations are carried:
 * anything else is dropped, and a request fails.
 */
export function createChannels(
  ports: readonly Port[],
  operations: readonly Operation[],
  transport: Transport,
) {
  const sends = new Set([
    ...ports.flatMap((port) => Object.keys(port.sends)),
    ...channelSet(operations, 'message'),
  ]);
  const receives = new Set([
    ...ports.flatMap((port) => Object.keys(port.receives)),
    ...channelSet(operations, 'subscription'),
  ]);
  const requests = new Set(channelSet(operations, 'request'));

  return {
    send(channel: string, ...payload: unknown[]): void {
      if (sends.has(channel)) transport.send(channel, ...payload);
    },
    on(channel: string, listener: (sender: SenderContext, payload: unknown) => void): () => void {
      if (!receives.has(channel)) return () => undefined;
      return transport.listen(channel, (payload) => listener({ channel }, payload));
    },
    removeAllListeners(channel: string): void {
      if (receives.has(channel)) transport.removeAllListeners(channel);
    },
    async request(channel: string, ...args: unknown[]): Promise<unknown> {
      if (!requests.has(channel)) throw new Error(`This page can't ask on "${channel}".`);
      return transport.request(channel, ...args);
    },
  };
}
