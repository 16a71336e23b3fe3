import type { Controls, DesktopChange } from '../controls';
import { FRAME_HEADER } from './protocol';
import type { ClientMessage, PagePlace, PointerPlace, ServerMessage } from './protocol';

type Remote<Operation> = Operation extends (...args: infer Args) => infer Result
  ? (...args: Args) => Promise<Awaited<Result>>
  : never;

/** The controls whose names have no dot. */
export type PlainControls = {
  [Name in keyof Controls as Name extends `${string}.${string}` ? never : Name]: Remote<
    Controls[Name]
  >;
};

/** The controls named "<group>.<name>", by their names. */
export type ControlGroup<Group extends string> = {
  [Name in keyof Controls as Name extends `${Group}.${infer Member}` ? Member : never]: Remote<
    Controls[Name]
  >;
};

interface Pending {
  resolve: (result: unknown) => void;
  reject: (error: Error) => void;
}

export interface Frame {
  stream: number;
  frame: number;
  picture: Uint8Array<ArrayBuffer>;
}

/** The client's end, for the driver in Node and the view in a browser. */
export class Connection {
  private lastId = 0;
  private readonly pending = new Map<number, Pending>();
  private readonly observers = new Set<(change: DesktopChange) => void>();
  private readonly streams = new Map<number, (frame: Frame) => void>();

  private constructor(private readonly socket: WebSocket) {
    socket.addEventListener('message', ({ data }: MessageEvent<string | ArrayBuffer>) => {
      if (typeof data === 'string') this.receive(JSON.parse(data) as ServerMessage);
      else this.receiveFrame(data);
    });
    socket.addEventListener('close', () => {
      for (const { reject } of this.pending.values()) reject(new Error('The app has ended'));
      this.pending.clear();
    });
  }

  /** Takes a socket that is still connecting. */
  static open(socket: WebSocket): Promise<Connection> {
    socket.binaryType = 'arraybuffer';
    return new Promise((resolve, reject) => {
      socket.addEventListener('open', () => resolve(new Connection(socket)));
      socket.addEventListener('error', () => reject(new Error('The desktop does not answer')));
    });
  }

  private receive(message: ServerMessage): void {
    if (message.type === 'change') {
      for (const observer of this.observers) observer(message.change);
      return;
    }
    const pending = this.pending.get(message.id);
    this.pending.delete(message.id);
    if (message.type === 'result') pending?.resolve(message.result);
    else pending?.reject(new Error(message.message));
  }

  private receiveFrame(data: ArrayBuffer): void {
    const header = new DataView(data);
    const stream = header.getUint32(0);
    const picture = new Uint8Array(data, FRAME_HEADER);
    this.streams.get(stream)?.({ stream, frame: header.getUint32(4), picture });
  }

  private send(message: ClientMessage): void {
    this.socket.send(JSON.stringify(message));
  }

  private ask(message: (id: number) => ClientMessage): Promise<unknown> {
    if (this.socket.readyState !== this.socket.OPEN) {
      return Promise.reject(new Error('The app has ended'));
    }
    this.lastId += 1;
    const id = this.lastId;
    return new Promise((resolve, reject) => {
      this.pending.set(id, { resolve, reject });
      this.send(message(id));
    });
  }

  run(control: string, args: unknown[]): Promise<unknown> {
    return this.ask((id) => ({ type: 'run', id, control, args }));
  }

  probe(place: PagePlace): Promise<PointerPlace> {
    return this.ask((id) => ({ type: 'probe', id, place })) as Promise<PointerPlace>;
  }

  choose(place: PagePlace, choice: number | string): Promise<unknown> {
    return this.ask((id) => ({ type: 'choose', id, place, choice }));
  }

  /** Hands over each picture of a page; `drawn` asks for the next one. Answers how to end it. */
  watch(
    targetId: string,
    show: (picture: Uint8Array<ArrayBuffer>, drawn: () => void) => void,
  ): () => void {
    this.lastId += 1;
    const stream = this.lastId;
    this.streams.set(stream, ({ frame, picture }) =>
      show(picture, () => this.send({ type: 'drawn', stream, frame })),
    );
    this.send({ type: 'watch', stream, targetId });
    return () => {
      this.streams.delete(stream);
      if (this.socket.readyState === this.socket.OPEN) this.send({ type: 'unwatch', stream });
    };
  }

  observe(observer: (change: DesktopChange) => void): () => void {
    this.observers.add(observer);
    return () => this.observers.delete(observer);
  }

  /** The controls as functions. Their names are known to the types only, hence the casts. */
  plain(): PlainControls {
    return this.functions('') as PlainControls;
  }

  group<Group extends string>(group: Group): ControlGroup<Group> {
    return this.functions(`${group}.`) as ControlGroup<Group>;
  }

  private functions(prefix: string): object {
    return new Proxy(
      {},
      {
        get: (_target, name) =>
          // A promise resolves with what has no "then".
          typeof name === 'symbol' || name === 'then'
            ? undefined
            : (...args: unknown[]) => this.run(prefix + name, args),
      },
    );
  }

  onClose(listener: () => void): void {
    this.socket.addEventListener('close', listener);
  }

  close(): void {
    this.socket.close();
  }
}
