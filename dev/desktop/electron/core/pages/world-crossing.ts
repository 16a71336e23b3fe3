/**
 * Lets two script worlds of one page call each other. They share `node`, an event target that the
 * page's scripts never see; what an event carries is cloned on the way, as the platform does it.
 * Functions and promises stay in their world and are called from afar.
 * Pages run this function's own source text, so it may use nothing from outside itself.
 */
export function createCrossing(
  node: EventTarget,
  hearing: string,
  speaking: string,
): {
  expose(name: string, api: unknown): void;
  onExpose(take: (name: string, api: unknown) => void): void;
} {
  type Packed =
    | { plain: unknown }
    | { call: number }
    | { yours: number }
    | { promise: number }
    | { list: Packed[] }
    | { fields: [string, Packed][] };
  type Message =
    | { kind: 'call'; id: number; args: Packed[] }
    | { kind: 'answer'; value: Packed; failed: boolean }
    | { kind: 'settled'; id: number; value: Packed; failed: boolean }
    | { kind: 'expose'; name: string; api: Packed }
    | { kind: 'forgotten'; id: number; times: number };
  type AnyFunction = (...args: unknown[]) => unknown;

  // Taken before the page's scripts run, which may replace them.
  const clone = structuredClone;
  const { apply } = Reflect;
  const { dispatchEvent } = EventTarget.prototype;
  const PrivateEvent = CustomEvent;

  /** Functions that the other world may still call, and how often it got each. */
  const own = new Map<number, { item: AnyFunction; times: number }>();
  const ownIds = new Map<AnyFunction, number>();
  let functions = 0;
  const foreignIds = new WeakMap<AnyFunction, number>();
  const unsettled = new Map<
    number,
    { resolve(value: unknown): void; reject(error: unknown): void }
  >();
  let promises = 0;
  let answer: { value: Packed; failed: boolean } | undefined;
  let takeExposed: (name: string, api: unknown) => void = () => undefined;

  const say = (detail: Message): void => {
    apply(dispatchEvent, node, [new PrivateEvent(speaking, { detail })]);
  };

  const packFunction = (item: AnyFunction): Packed => {
    const foreignId = foreignIds.get(item);
    if (foreignId !== undefined) return { yours: foreignId };
    let id = ownIds.get(item);
    if (id === undefined) {
      id = ++functions;
      ownIds.set(item, id);
    }
    own.set(id, { item, times: (own.get(id)?.times ?? 0) + 1 });
    return { call: id };
  };

  const packPromise = (item: Promise<unknown>): Packed => {
    const id = ++promises;
    const settle = (value: unknown, failed: boolean): void => {
      let packed: Packed;
      try {
        packed = pack(value);
      } catch (error) {
        packed = packError(error);
        failed = true;
      }
      say({ kind: 'settled', id, value: packed, failed });
    };
    item.then(
      (value) => settle(value, false),
      (error: unknown) => settle(plainError(error), true),
    );
    return { promise: id };
  };

  /** Errors cross with their message alone. */
  const plainError = (error: unknown): unknown =>
    error instanceof Error ? new Error(error.message) : error;
  const packError = (error: unknown): Packed => ({
    plain: error instanceof Error ? plainError(error) : new Error(String(error)),
  });

  const pack = (item: unknown): Packed => {
    if (typeof item === 'function') return packFunction(item as AnyFunction);
    if (item instanceof Promise) return packPromise(item);
    try {
      return { plain: clone(item) };
    } catch (error) {
      // The text names the part that can't be cloned. Functions and promises may be that part; an
      // object that can't is a reactive proxy or belongs to the page, and neither may cross.
      const part = String((error as Error).message);
      const isContainer = typeof item === 'object' && item !== null;
      const isObject =
        /(^|: )(#<(?!Promise>)\w*>|\[object \w+\]|\w+ object) could not be cloned/.test(part);
      if (!isContainer || isObject)
        throw new Error('An object could not be cloned.', { cause: error });
      if (Array.isArray(item)) return { list: item.map(pack) };
      return { fields: Object.entries(item).map(([key, field]) => [key, pack(field)]) };
    }
  };

  const forget = (id: number, times: number): void => {
    const known = own.get(id);
    if (!known) return;
    known.times -= times;
    if (known.times > 0) return;
    own.delete(id);
    ownIds.delete(known.item);
  };

  type Stand = { call: AnyFunction; received: { id: number; times: number } };
  const forgotten = new FinalizationRegistry<Stand['received']>((received) => {
    say({ kind: 'forgotten', ...received });
  });

  /** A function stands for itself anew in each message; `known` holds those of this one. */
  const unpack = (packed: Packed, known = new Map<number, Stand>()): unknown => {
    if ('plain' in packed) return packed.plain;
    if ('yours' in packed) return own.get(packed.yours)?.item;
    if ('list' in packed) return packed.list.map((item) => unpack(item, known));
    if ('fields' in packed)
      return Object.fromEntries(packed.fields.map(([key, field]) => [key, unpack(field, known)]));
    if ('promise' in packed) {
      return new Promise((resolve, reject) => unsettled.set(packed.promise, { resolve, reject }));
    }
    const earlier = known.get(packed.call);
    if (earlier) {
      earlier.received.times++;
      return earlier.call;
    }
    const stand = (...args: unknown[]): unknown => {
      say({ kind: 'call', id: packed.call, args: args.map(pack) });
      const given = answer;
      answer = undefined;
      if (!given) return undefined;
      const value = unpack(given.value);
      if (given.failed) throw value;
      return value;
    };
    const received = { id: packed.call, times: 1 };
    known.set(packed.call, { call: stand, received });
    forgotten.register(stand, received);
    foreignIds.set(stand, packed.call);
    return stand;
  };

  node.addEventListener(hearing, (event) => {
    const message = (event as CustomEvent<Message>).detail;
    if (message.kind === 'call') {
      let value: Packed;
      let failed = false;
      try {
        const known = new Map<number, Stand>();
        const args = message.args.map((item) => unpack(item, known));
        value = pack(own.get(message.id)?.item(...args));
      } catch (error) {
        failed = true;
        value = packError(error);
      }
      say({ kind: 'answer', value, failed });
    } else if (message.kind === 'answer') {
      answer = message;
    } else if (message.kind === 'settled') {
      const waiting = unsettled.get(message.id);
      unsettled.delete(message.id);
      if (message.failed) waiting?.reject(unpack(message.value));
      else waiting?.resolve(unpack(message.value));
    } else if (message.kind === 'forgotten') {
      forget(message.id, message.times);
    } else {
      takeExposed(message.name, unpack(message.api));
    }
  });

  return {
    expose: (name, api) => {
      say({ kind: 'expose', name, api: pack(api) });
      const refused = answer;
      answer = undefined;
      if (refused?.failed) throw unpack(refused.value);
    },
    onExpose: (take) => {
      takeExposed = (name, api) => {
        try {
          take(name, api);
        } catch (error) {
          say({ kind: 'answer', value: { plain: error }, failed: true });
        }
      };
    },
  };
}
