/** What may still be called on a destroyed object: to ask, and to stop listening. */
const harmless = new Set(['isDestroyed', 'constructor', 'id']);

/** From now on every method of the object throws, as Electron's do. */
export function markDestroyed(object: object): void {
  const refuse = (): never => {
    throw new TypeError('Object has been destroyed');
  };
  const prototype = Object.getPrototypeOf(object) as object;
  const emitter = Object.getPrototypeOf(prototype) as object;
  for (const [name, value] of Object.entries(object)) {
    if (typeof value === 'function' && !harmless.has(name) && !(name in emitter))
      Object.assign(object, { [name]: refuse });
  }
  const guard = new Proxy(Object.create(prototype) as object, {
    get(target, name, receiver) {
      const value: unknown = Reflect.get(target, name, receiver);
      if (typeof value !== 'function' || typeof name === 'symbol') return value;
      const isOwn = Object.hasOwn(prototype, name) && !(name in emitter);
      if (!isOwn || harmless.has(name)) return value;
      return refuse;
    },
  });
  Object.setPrototypeOf(object, guard);
}
