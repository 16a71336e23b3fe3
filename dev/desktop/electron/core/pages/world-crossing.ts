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
    | { promise: number }
    | { list: Packed[] }
    | { fields: [string, Packed][] };
  type Message =
    | { kind: 'call'; id: number; args: Packed[] }
    | { kind: 'answer'; value: Packed; failed: boolean }
    | { kind: 'settled'; id: number; value: Packed; failed: boolean }
    | { kind: 'expose'; name: string; api: Packed };
  type AnyFunction = (...args: unknown[]) => unknown;

  // Taken before the page's scripts run, which may replace them.
  const clone = structuredClone;
  const { apply } = Reflect;
  const { dispatchEvent } = EventTarget.prototype;
  const PrivateEvent = CustomEvent;

  const own: AnyFunction[] = [];
  const ownIds = new Map<AnyFunction, number>();
  const foreign = new Map<number, AnyFunction>();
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
    let id = ownIds.get(item);
    if (id === undefined) {
      id = own.push(item) - 1;
      ownIds.set(item, id);
    }
    return { call: id };
  };

  const packPromise = (item: Promise<unknown>): Packed => {
    const id = ++promises;
    const settle = (value: unknown, failed: boolean): void => {
      let packed: Packed;
      try {
        packed = pack(value);
      } catch (error) {
        packed = { plain: error };
        failed = true;
      }
      say({ kind: 'settled', id, value: packed, failed });
    };
    item.then(
      (value) => settle(value, false),
      (error: unknown) => settle(error, true),
    );
    return { promise: id };
  };

  const pack = (item: unknown): Packed => {
    if (typeof item === 'function') return packFunction(item as AnyFunction);
    if (item instanceof Promise) return packPromise(item);
    try {
      return { plain: clone(item) };
    } catch (error) {
      // The text names the part that can't be cloned. Functions and promises may be that part;
      // a reactive proxy reads as a plain object and must not cross.
      const part = String((error as Error).message);
      const isContainer = typeof item === 'object' && item !== null;
      if (!isContainer || /(^|: )(#<Object>|\[object Array\]) could not be cloned/.test(part))
        throw new Error('An object could not be cloned.', { cause: error });
      if (Array.isArray(item)) return { list: item.map(pack) };
      const prototype = Object.getPrototypeOf(item) as unknown;
      if (prototype !== Object.prototype && prototype !== null)
        throw new Error('An object could not be cloned.', { cause: error });
      return { fields: Object.entries(item).map(([key, field]) => [key, pack(field)]) };
    }
  };

  const unpack = (packed: Packed): unknown => {
    if ('plain' in packed) return packed.plain;
    if ('list' in packed) return packed.list.map(unpack);
    if ('fields' in packed)
      return Object.fromEntries(packed.fields.map(([key, field]) => [key, unpack(field)]));
    if ('promise' in packed) {
      return new Promise((resolve, reject) => unsettled.set(packed.promise, { resolve, reject }));
    }
    const known = foreign.get(packed.call);
    if (known) return known;
    const stand = (...args: unknown[]): unknown => {
      say({ kind: 'call', id: packed.call, args: args.map(pack) });
      const given = answer;
      answer = undefined;
      if (!given) return undefined;
      const value = unpack(given.value);
      if (given.failed) throw value;
      return value;
    };
    foreign.set(packed.call, stand);
    return stand;
  };

  node.addEventListener(hearing, (event) => {
    const message = (event as CustomEvent<Message>).detail;
    if (message.kind === 'call') {
      let value: Packed;
      let failed = false;
      try {
        value = pack(own[message.id]?.(...message.args.map(unpack)));
      } catch (error) {
        failed = true;
        value = { plain: error instanceof Error ? error : new Error(String(error)) };
      }
      say({ kind: 'answer', value, failed });
    } else if (message.kind === 'answer') {
      answer = message;
    } else if (message.kind === 'settled') {
      const waiting = unsettled.get(message.id);
      unsettled.delete(message.id);
      if (message.failed) waiting?.reject(unpack(message.value));
      else waiting?.resolve(unpack(message.value));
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
