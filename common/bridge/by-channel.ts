import type {
  AnyMessage,
  AnyRequest,
  AnySubscription,
  Operation,
  SenderContext,
  Typed,
} from './operation';
import type { Port } from './port';

/*
 * Types by channel, worked out from lists of operations and ports.
 */

type All<Union> = (Union extends unknown ? (member: Union) => void : never) extends (
  member: infer Intersection,
) => void
  ? Intersection
  : never;

/** No payload, no argument. */
type AsArgs<Payload> = [Payload] extends [void] ? [] : [payload: Payload];

type PortArgs<Sent> = {
  [Channel in keyof Sent]: Sent[Channel] extends Typed<infer Payload> ? AsArgs<Payload> : never;
};

/** Arguments by channel of what goes to the main process without an answer. */
export type MessageArgs<Operations extends Operation, Ports extends Port> = {
  [M in Extract<Operations, AnyMessage> as M['channel']]: NonNullable<M['args']>;
} & PortArgs<All<Ports['sends']>>;

/** Payload, as a list of none or one, by channel of what comes from the main process. */
export type EventArgs<Operations extends Operation, Ports extends Port> = {
  [S in Extract<Operations, AnySubscription> as S['channel']]: AsArgs<
    Exclude<S['payload'], undefined>
  >;
} & PortArgs<All<Ports['receives']>>;

export interface RequestType<Args extends unknown[], Result> {
  args: Args;
  result: Result;
}

export type RequestTypes<Operations extends Operation> = {
  [R in Extract<Operations, AnyRequest> as R['channel']]: R extends {
    args?: infer Args extends unknown[];
    page?: (...args: never[]) => Promise<infer Result>;
  }
    ? RequestType<Args, Result>
    : never;
};

/** The group `channels` of a page's bridge, for messages without an operation of their own. */
export interface Channels<Sends, Receives> {
  send<Channel extends keyof Sends>(channel: Channel, ...payload: ArgsOf<Sends, Channel>): void;
  /**
   * Gives the function that removes the listener. The listener itself can't name it later: each
   * time a page passes a function, the preload script gets a new one.
   */
  on<Channel extends keyof Receives>(
    channel: Channel,
    listener: (sender: SenderContext, ...payload: ArgsOf<Receives, Channel>) => void,
  ): () => void;
  /** Also removes those that named subscriptions added. */
  removeAllListeners(channel: keyof Receives): void;
}

export type ArgsOf<Map, Channel extends keyof Map> = Map[Channel] extends infer Args extends
  unknown[]
  ? Args
  : never;
