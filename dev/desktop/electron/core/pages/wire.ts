/**
 * Writes cloned values as text and reads them again, for messages between the app and its pages.
 * Pages run this function's own source text, so it may use nothing from outside itself.
 */
export function createWire(
  toBase64: (bytes: Uint8Array) => string,
  fromBase64: (text: string) => Uint8Array,
): { write(value: unknown): string; read(text: string): unknown } {
  type Tagged = { $: string; v?: unknown; t?: string };
  const kindOf = (value: unknown): string => Object.prototype.toString.call(value).slice(8, -1);

  const write = (value: unknown): string => {
    const seen = new Map<object, number>();
    const walk = (item: unknown): unknown => {
      switch (typeof item) {
        case 'string':
        case 'boolean':
          return item;
        case 'number':
          if (Number.isFinite(item) && !Object.is(item, -0)) return item;
          return { $: 'number', v: Object.is(item, -0) ? '-0' : String(item) };
        case 'undefined':
          return { $: 'undefined' };
        case 'bigint':
          return { $: 'bigint', v: String(item) };
        case 'object':
          return item === null ? null : walkObject(item);
        default:
          throw new Error('An object could not be cloned.');
      }
    };
    const walkObject = (item: object): unknown => {
      const earlier = seen.get(item);
      if (earlier !== undefined) return { $: 'again', v: earlier };
      seen.set(item, seen.size);
      if (Array.isArray(item)) return Array.from(item, walk);
      if (ArrayBuffer.isView(item)) {
        const bytes = new Uint8Array(item.buffer, item.byteOffset, item.byteLength);
        return { $: 'view', t: kindOf(item), v: toBase64(bytes) };
      }
      const kind = kindOf(item);
      if (kind === 'ArrayBuffer')
        return { $: 'buffer', v: toBase64(new Uint8Array(item as ArrayBuffer)) };
      if (kind === 'Date') return { $: 'date', v: (item as Date).getTime() };
      if (kind === 'RegExp')
        return { $: 'regexp', v: (item as RegExp).source, t: (item as RegExp).flags };
      if (kind === 'Map')
        return {
          $: 'map',
          v: Array.from(item as Map<unknown, unknown>, (entry) => entry.map(walk)),
        };
      if (kind === 'Set') return { $: 'set', v: Array.from(item as Set<unknown>, walk) };
      if (kind === 'Error') {
        const { name, message, stack } = item as Error;
        return { $: 'error', t: name, v: [message, stack ?? ''] };
      }
      if (kind !== 'Object') throw new Error('An object could not be cloned.');
      const fields: Record<string, unknown> = {};
      for (const [key, field] of Object.entries(item)) {
        Object.defineProperty(fields, key, { value: walk(field), enumerable: true });
      }
      return Object.hasOwn(fields, '$') ? { $: 'object', v: fields } : fields;
    };
    return JSON.stringify(walk(value));
  };

  const read = (text: string): unknown => {
    const seen: unknown[] = [];
    const keep = <Item>(item: Item): Item => {
      seen.push(item);
      return item;
    };
    const walk = (item: unknown): unknown => {
      if (typeof item !== 'object' || item === null) return item;
      if (Array.isArray(item)) {
        const list: unknown[] = keep([]);
        for (const element of item) list.push(walk(element));
        return list;
      }
      return Object.hasOwn(item, '$') ? walkTagged(item as Tagged) : walkFields(item);
    };
    const walkFields = (fields: object): object => {
      const result = keep({});
      for (const [key, field] of Object.entries(fields)) {
        Object.defineProperty(result, key, {
          value: walk(field),
          enumerable: true,
          writable: true,
          configurable: true,
        });
      }
      return result;
    };
    const walkTagged = ({ $: tag, v, t = '' }: Tagged): unknown => {
      switch (tag) {
        case 'number':
          return Number(v);
        case 'undefined':
          return undefined;
        case 'bigint':
          return BigInt(v as string);
        case 'again':
          return seen[v as number];
        case 'date':
          return keep(new Date(v as number));
        case 'regexp':
          return keep(new RegExp(v as string, t));
        case 'buffer':
          return keep(fromBase64(v as string).slice().buffer);
        case 'view': {
          const bytes = fromBase64(v as string).slice();
          if (t === 'Uint8Array') return keep(bytes);
          const View = (globalThis as unknown as Record<string, new (from: ArrayBuffer) => object>)[
            t
          ];
          return keep(View ? new View(bytes.buffer) : bytes);
        }
        case 'map': {
          const map = keep(new Map<unknown, unknown>());
          for (const [key, value] of v as [unknown, unknown][]) map.set(walk(key), walk(value));
          return map;
        }
        case 'set': {
          const set = keep(new Set<unknown>());
          for (const value of v as unknown[]) set.add(walk(value));
          return set;
        }
        case 'error': {
          const [message, stack] = v as [string, string];
          const error = keep(new Error(message));
          if (t !== 'Error') error.name = t;
          error.stack = stack;
          return error;
        }
        default:
          return walkFields(v as object);
      }
    };
    return walk(JSON.parse(text));
  };

  return { write, read };
}
