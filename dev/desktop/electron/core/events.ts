/** An event whose default action a listener can refuse, as Electron hands it out. */
export type RefusableEvent<Fields extends object = object> = Fields & {
  readonly defaultPrevented: boolean;
  preventDefault(): void;
};

export function refusableEvent<Fields extends object>(fields: Fields): RefusableEvent<Fields> {
  let prevented = false;
  const event = Object.create(null, {
    defaultPrevented: { get: () => prevented, enumerable: true },
    preventDefault: { value: () => (prevented = true) },
  }) as RefusableEvent;
  return Object.assign(event, fields);
}
