import { typed, type Typed } from './operation';

/** Payload types by channel. */
export type Payloads = Readonly<Record<string, Typed<unknown>>>;

/** Messages without an operation of their own: a page names their channel. */
export interface Port<Sends extends Payloads = Payloads, Receives extends Payloads = Payloads> {
  /** From the page to the main process. */
  readonly sends: Sends;
  /** From the main process to the page. */
  readonly receives: Receives;
}

export function port<Sends extends Payloads, Receives extends Payloads>(
  messages: Port<Sends, Receives>,
): Port<Sends, Receives> {
  return messages;
}

export type OverlayTheme = 'light' | 'dark';

/** What every overlay view says and hears besides its own messages. */
type OverlaySends<Name extends string> = Record<`${Name}-ready`, Typed<void>> &
  Record<`${Name}-cleared`, Typed<{ token: number }>> &
  Record<`${Name}-took-keys`, Typed<void>>;
type OverlayReceives<Name extends string> = Record<
  `${Name}-theme-changed`,
  Typed<{ theme: OverlayTheme }>
> &
  Record<`${Name}-clear`, Typed<{ token: number }>> &
  Record<`${Name}-typed`, Typed<{ keys: string[] }>>;

export function overlayPort<Name extends string, Sends extends Payloads, Receives extends Payloads>(
  name: Name,
  { sends, receives }: Port<Sends, Receives>,
): Port<Sends & OverlaySends<Name>, Receives & OverlayReceives<Name>> {
  // The compiler types a computed key as any text, hence the two casts.
  return {
    sends: {
      ...sends,
      ...({
        [`${name}-ready`]: typed<void>(),
        [`${name}-cleared`]: typed<{ token: number }>(),
        [`${name}-took-keys`]: typed<void>(),
      } as OverlaySends<Name>),
    },
    receives: {
      ...receives,
      ...({
        [`${name}-theme-changed`]: typed<{ theme: OverlayTheme }>(),
        [`${name}-clear`]: typed<{ token: number }>(),
        [`${name}-typed`]: typed<{ keys: string[] }>(),
      } as OverlayReceives<Name>),
    },
  };
}
