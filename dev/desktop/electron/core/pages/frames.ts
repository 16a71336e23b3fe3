import type { PageChannel } from '../channel';

interface FrameFields {
  id: string;
  parentId?: string;
  name?: string;
  url: string;
  urlFragment?: string;
  unreachableUrl?: string;
}

interface Evaluated {
  result: { value?: unknown; description?: string };
  exceptionDetails?: { text: string; exception?: { description?: string; value?: unknown } };
}

interface ExecutionContext {
  id: number;
  name: string;
  origin: string;
  auxData?: { frameId: string; isDefault: boolean };
}

/** Runs a script and answers its value, waiting for a promise. */
export async function evaluate(
  channel: PageChannel,
  expression: string,
  options: { contextId?: number; userGesture?: boolean } = {},
): Promise<unknown> {
  const { result, exceptionDetails: failure } = await channel.send<Evaluated>('Runtime.evaluate', {
    expression,
    contextId: options.contextId,
    userGesture: options.userGesture ?? false,
    awaitPromise: true,
    returnByValue: true,
  });
  if (!failure) return result.value;
  const { exception } = failure;
  const [firstLine = failure.text] = (exception?.description ?? '').split('\n');
  throw new Error(firstLine.replace(/^Error: /, '') || String(exception?.value ?? failure.text));
}

/** As the browser writes it. */
const OPAQUE = '://';

let lastFrameNumber = 0;

/** One frame of a page, as Electron's `WebFrameMain`. */
export class WebFrameMain {
  readonly frameTreeNodeId = ++lastFrameNumber;
  readonly routingId = this.frameTreeNodeId;
  readonly processId = 1;
  readonly frameToken: string;
  readonly parent: WebFrameMain | null;
  readonly frames: WebFrameMain[] = [];
  name = '';
  url = '';
  detached = false;
  /** Script contexts of the present document: '' is the page's own world. */
  readonly contexts = new Map<string, number>();
  /** Of the present document's scripts: a sandboxed or an empty page has another than its address. */
  scriptOrigin: string | undefined;
  readonly #channel: PageChannel;

  constructor(channel: PageChannel, id: string, parent: WebFrameMain | null) {
    this.#channel = channel;
    this.frameToken = id;
    this.parent = parent;
  }

  get top(): WebFrameMain {
    return this.parent?.top ?? this;
  }

  get origin(): string {
    if (this.scriptOrigin !== undefined) return this.scriptOrigin;
    return URL.canParse(this.url) ? new URL(this.url).origin : 'null';
  }

  get framesInSubtree(): WebFrameMain[] {
    return [this, ...this.frames.flatMap((frame) => frame.framesInSubtree)];
  }

  isDestroyed(): boolean {
    return this.detached;
  }

  executeJavaScript(code: string, userGesture = false): Promise<unknown> {
    return evaluate(this.#channel, code, { contextId: this.contexts.get(''), userGesture });
  }

  async executeInWorld(world: string, code: string): Promise<unknown> {
    const { executionContextId } = await this.#channel.send<{ executionContextId: number }>(
      'Page.createIsolatedWorld',
      { frameId: this.frameToken, worldName: world, grantUniveralAccess: false },
    );
    return evaluate(this.#channel, code, { contextId: executionContextId });
  }
}

/** The frames of a page and their script contexts, kept in step with the browser. */
export class Frames {
  #main: WebFrameMain;
  readonly #channel: PageChannel;
  readonly #byId = new Map<string, WebFrameMain>();

  constructor(channel: PageChannel) {
    this.#channel = channel;
    this.#main = new WebFrameMain(channel, '', null);
    channel.on('Page.frameAttached', (event: { frameId: string; parentFrameId: string }) => {
      this.#take(event.frameId, event.parentFrameId);
    });
    channel.on('Page.frameDetached', (event: { frameId: string; reason: string }) => {
      if (event.reason === 'remove') this.#remove(event.frameId);
    });
    channel.on('Runtime.executionContextCreated', ({ context }: { context: ExecutionContext }) => {
      const frame = context.auxData && this.get(context.auxData.frameId);
      frame?.contexts.set(context.auxData?.isDefault ? '' : context.name, context.id);
      if (frame && context.auxData?.isDefault)
        frame.scriptOrigin = context.origin === OPAQUE ? 'null' : context.origin;
    });
    channel.on('Runtime.executionContextDestroyed', (event: { executionContextId: number }) => {
      for (const frame of this.#byId.values()) {
        for (const [name, id] of frame.contexts) {
          if (id === event.executionContextId) frame.contexts.delete(name);
        }
      }
    });
    channel.on('Runtime.executionContextsCleared', () => {
      for (const frame of this.#byId.values()) frame.contexts.clear();
    });
  }

  get main(): WebFrameMain {
    return this.#main;
  }

  get(frameId: string): WebFrameMain {
    return this.#byId.get(frameId) ?? this.#take(frameId);
  }

  /** The frame whose script runs in that context; the main one when nobody knows. */
  ofContext(contextId: number | undefined): WebFrameMain {
    const holds = (frame: WebFrameMain) => [...frame.contexts.values()].includes(contextId ?? 0);
    return this.#main.framesInSubtree.find(holds) ?? this.#main;
  }

  isMain(frameId: string): boolean {
    return this.get(frameId) === this.#main;
  }

  /** A frame shows a new document. */
  navigated(fields: FrameFields): WebFrameMain {
    const frame = this.#byId.get(fields.id) ?? this.#take(fields.id, fields.parentId);
    frame.url = (fields.unreachableUrl ?? fields.url) + (fields.urlFragment ?? '');
    frame.name = fields.name ?? '';
    frame.scriptOrigin = undefined;
    for (const child of frame.frames.splice(0)) this.#forget(child);
    return frame;
  }

  #take(frameId: string, parentId?: string): WebFrameMain {
    // A page keeps its main frame for life.
    const isFirst = this.#main.frameToken === '';
    const parent = parentId ? this.get(parentId) : isFirst ? null : this.#main;
    const frame = new WebFrameMain(this.#channel, frameId, parent);
    this.#byId.set(frameId, frame);
    if (parent) {
      parent.frames.push(frame);
    } else {
      this.#main.detached = true;
      this.#main = frame;
    }
    return frame;
  }

  #remove(frameId: string): void {
    const frame = this.#byId.get(frameId);
    if (!frame?.parent) return;
    frame.parent.frames.splice(frame.parent.frames.indexOf(frame), 1);
    this.#forget(frame);
  }

  #forget(frame: WebFrameMain): void {
    frame.detached = true;
    this.#byId.delete(frame.frameToken);
    for (const child of frame.frames) this.#forget(child);
  }
}
