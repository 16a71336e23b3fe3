/*
 * The words that the table of the page bridge is written in. An operation is declared once, with
 * its channel and types; the preload scripts, the pages' types, the typed registration of the main
 * process and the test bridge all come from that declaration.
 */

/** Carries a type into the table; nothing stands behind it at run time. */
export interface Typed<T> {
  readonly type?: T;
}

export function typed<T>(): Typed<T> {
  return {};
}

export const nothing = typed<void>();

/** What a conversion may ask of the page's side. */
export interface PageTools {
  /** The local path of a file that the page holds; null when it has none. */
  pathOf(file: LocalFile): string | null;
}

/** The members of a page's `File` that the bridge reads. */
export interface LocalFile {
  readonly name: string;
  readonly type: string;
  readonly size: number;
  arrayBuffer(): Promise<ArrayBuffer>;
}

/** Turns what the page passes into what travels; null drops the message. */
export type MessageConversion<PageArgs extends unknown[], Args extends unknown[]> = (
  args: PageArgs,
) => Args | null;

export type RequestConversion<PageArgs extends unknown[], Args extends unknown[]> = (
  args: PageArgs,
  tools: PageTools,
) => Args | Promise<Args>;

/** A one-way message to the main process. */
export interface Message<
  Channel extends string,
  Args extends unknown[],
  PageArgs extends unknown[] = Args,
> {
  readonly kind: 'message';
  readonly channel: Channel;
  readonly convert?: MessageConversion<PageArgs, Args>;
  readonly args?: Args;
  readonly page?: (...args: PageArgs) => void;
}

/** A request with one reply; it fails when its handler fails. */
export interface Request<
  Channel extends string,
  Args extends unknown[],
  Result,
  PageArgs extends unknown[] = Args,
> {
  readonly kind: 'request';
  readonly channel: Channel;
  readonly convert?: RequestConversion<PageArgs, Args>;
  readonly args?: Args;
  readonly page?: (...args: PageArgs) => Promise<Result>;
}

/** Stands for the platform's event object, which never reaches a page. */
export interface SenderContext {
  readonly channel: string;
}

/** What a subscription's callback is called with. */
export type Delivery = 'payload' | 'nothing' | 'sender and payload';

/** A subscription to messages from the main process. */
export interface Subscription<Channel extends string, Payload, Page> {
  readonly kind: 'subscription';
  readonly channel: Channel;
  readonly delivery: Delivery;
  /** Whether the page gets a function that ends it; otherwise it lasts as long as the page. */
  readonly ends: boolean;
  /** What comes while the page still loads its data is kept until it listens. */
  readonly waits?: true;
  readonly payload?: Payload;
  readonly page?: Page;
}

/* Operations of all types in one list: `any` is what stands for "whatever this one's types are". */
/* eslint-disable @typescript-eslint/no-explicit-any */
export type AnyMessage = Message<string, any, any>;
export type AnyRequest = Request<string, any, any, any>;
export type AnySubscription = Subscription<string, any, any>;
/* eslint-enable @typescript-eslint/no-explicit-any */

export type Operation = AnyMessage | AnyRequest | AnySubscription;

/** The empty tuple tells the compiler to read a conversion's list as a tuple. */
type Tuple = unknown[] | [];

export function message<Channel extends string>(channel: Channel): Message<Channel, []>;
export function message<Channel extends string, Args extends unknown[]>(
  channel: Channel,
  types: Typed<(...args: Args) => void>,
): Message<Channel, Args>;
export function message<Channel extends string, Args extends Tuple, PageArgs extends unknown[]>(
  channel: Channel,
  types: Typed<(...args: Args) => void>,
  convert: MessageConversion<PageArgs, NoInfer<Args>>,
): Message<Channel, Args, PageArgs>;
export function message(
  channel: string,
  _types?: unknown,
  convert?: AnyMessage['convert'],
): AnyMessage {
  return { kind: 'message', channel, convert };
}

export function request<Channel extends string, Args extends unknown[], Result>(
  channel: Channel,
  types: Typed<(...args: Args) => Result>,
): Request<Channel, Args, Result>;
export function request<
  Channel extends string,
  Args extends Tuple,
  Result,
  PageArgs extends unknown[],
>(
  channel: Channel,
  types: Typed<(...args: Args) => Result>,
  convert: RequestConversion<PageArgs, NoInfer<Args>>,
): Request<Channel, Args, Result, PageArgs>;
export function request(
  channel: string,
  _types?: unknown,
  convert?: AnyRequest['convert'],
): AnyRequest {
  return { kind: 'request', channel, convert };
}

/** The callback gets the payload, for as long as the page lives. */
export function event<Channel extends string, Payload>(
  channel: Channel,
  _payload: Typed<Payload>,
): Subscription<Channel, Payload, (callback: (payload: Payload) => void) => void> {
  return { kind: 'subscription', channel, delivery: 'payload', ends: false };
}

/** For what a window is opened for, or asked while it opens: it waits until the page listens. */
export function waiting<Awaited extends AnySubscription>(subscription: Awaited): Awaited {
  return { ...subscription, waits: true };
}

/** As `event`, with a callback that gets nothing. */
export function signal<Channel extends string>(
  channel: Channel,
): Subscription<Channel, void, (callback: () => void) => void> {
  return { kind: 'subscription', channel, delivery: 'nothing', ends: false };
}

/** As `event`, with a callback that gets the sender context first. */
export function eventWithSender<Channel extends string, Payload = void>(
  channel: Channel,
  _payload?: Typed<Payload>,
): Subscription<
  Channel,
  Payload,
  (callback: (sender: SenderContext, payload: Payload) => void) => void
> {
  return { kind: 'subscription', channel, delivery: 'sender and payload', ends: false };
}

/** As `event`, and the page gets a function that ends it. */
export function endingEvent<Channel extends string, Payload>(
  channel: Channel,
  _payload: Typed<Payload>,
): Subscription<Channel, Payload, (callback: (payload: Payload) => void) => () => void> {
  return { kind: 'subscription', channel, delivery: 'payload', ends: true };
}

/** As `signal`, and the page gets a function that ends it. The message may still carry a payload. */
export function endingSignal<Channel extends string, Payload = void>(
  channel: Channel,
  _payload?: Typed<Payload>,
): Subscription<Channel, Payload, (callback: () => void) => () => void> {
  return { kind: 'subscription', channel, delivery: 'nothing', ends: true };
}

export type Operations = Readonly<Record<string, Operation>>;

/** The functions that a page gets for a table of operations. */
export type PageSide<Table> = {
  readonly [Name in keyof Table]: Table[Name] extends { page?: infer Page }
    ? NonNullable<Page>
    : never;
};
