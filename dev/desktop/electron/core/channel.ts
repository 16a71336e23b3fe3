/** Commands to and events from one target, over the DevTools protocol. */
export interface PageChannel {
  send<Result = unknown>(method: string, params?: object): Promise<Result>;
  /** Answers the function that ends the subscription. */
  on<Params = unknown>(event: string, listener: (params: Params) => void): () => void;
  close(): void;
}

/** The target went away before it answered. Nobody can do anything about that. */
export class TargetGone extends Error {
  override name = 'TargetGone';
}

/** Sends a command whose answer nobody waits for. */
export function post(channel: PageChannel, method: string, params?: object): void {
  channel.send(method, params).catch((error: unknown) => {
    if (!(error instanceof TargetGone)) process.emitWarning(`${method}: ${String(error)}`);
  });
}

type Listener = (params: never) => void;

/** Stands for a target's channel until the target exists; keeps the order of what is sent. */
export class LateChannel implements PageChannel {
  #target: PageChannel | undefined;
  #closed = false;
  readonly #waiting: { run: (target: PageChannel) => void; drop: () => void }[] = [];

  connect(target: PageChannel): void {
    this.#target = target;
    for (const { run } of this.#waiting.splice(0)) run(target);
    if (this.#closed) target.close();
  }

  send<Result>(method: string, params?: object): Promise<Result> {
    if (this.#target) return this.#target.send(method, params);
    if (this.#closed) return Promise.reject(new TargetGone(method));
    return new Promise((resolve, reject) => {
      this.#waiting.push({
        run: (target) => void target.send<Result>(method, params).then(resolve, reject),
        drop: () => reject(new TargetGone(method)),
      });
    });
  }

  on<Params>(event: string, listener: (params: Params) => void): () => void {
    if (this.#target) return this.#target.on(event, listener);
    let end: (() => void) | undefined;
    let ended = false;
    this.#waiting.push({
      run: (target) => {
        if (!ended) end = target.on(event, listener);
      },
      drop: () => undefined,
    });
    return () => {
      ended = true;
      end?.();
    };
  }

  close(): void {
    this.#closed = true;
    this.#target?.close();
    for (const { drop } of this.#waiting.splice(0)) drop();
  }
}

/** Listeners by event name, for channels that raise events themselves. */
export class ChannelEvents {
  readonly #listeners = new Map<string, Set<Listener>>();

  add<Params>(event: string, listener: (params: Params) => void): () => void {
    const listeners = this.#listeners.get(event) ?? new Set();
    this.#listeners.set(event, listeners);
    listeners.add(listener as Listener);
    return () => listeners.delete(listener as Listener);
  }

  raise(event: string, params: unknown): void {
    for (const listener of this.#listeners.get(event) ?? []) listener(params as never);
  }
}
