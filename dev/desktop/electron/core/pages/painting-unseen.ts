import type { PageChannel } from '../channel';

declare global {
  interface Window {
    /** Keeps the browser's own word of the change from the page. */
    unseenPage?: (event: Event) => void;
  }
}

/* The scripts run inside the page, so they may use nothing from outside their own bodies. */

function hide(): void {
  if (window.unseenPage) return;
  const say = (name: string, value: unknown): void => {
    Object.defineProperty(document, name, { configurable: true, get: () => value });
  };
  say('hidden', true);
  say('visibilityState', 'hidden');
  window.unseenPage = (event) => {
    if (event.isTrusted) event.stopImmediatePropagation();
  };
  addEventListener('visibilitychange', window.unseenPage, true);
}

function show(isSeen: boolean): void {
  if (!window.unseenPage) return;
  removeEventListener('visibilitychange', window.unseenPage, true);
  delete window.unseenPage;
  for (const name of ['hidden', 'visibilityState']) Reflect.deleteProperty(document, name);
  if (isSeen) document.dispatchEvent(new Event('visibilitychange', { bubbles: true }));
}

/**
 * A hidden page whose throttling is switched off goes on painting, and yet reads "hidden". The
 * browser knows no such state: here the page is visible and only told otherwise.
 */
export class PaintingUnseen {
  readonly #channel: PageChannel;
  #script: Promise<string | undefined> | undefined;

  constructor(channel: PageChannel) {
    this.#channel = channel;
  }

  async begin(): Promise<void> {
    const source = `(${hide.toString()})()`;
    this.#script ??= this.#channel
      .send<{ identifier: string }>('Page.addScriptToEvaluateOnNewDocument', { source })
      .then(({ identifier }) => identifier)
      .catch(() => undefined);
    await this.#run(source);
  }

  async end(isSeen: boolean): Promise<void> {
    const script = this.#script;
    if (!script) return;
    this.#script = undefined;
    const identifier = await script;
    if (identifier !== undefined) {
      await this.#channel
        .send('Page.removeScriptToEvaluateOnNewDocument', { identifier })
        .catch(() => undefined);
    }
    await this.#run(`(${show.toString()})(${isSeen})`);
  }

  async #run(expression: string): Promise<void> {
    await this.#channel.send('Runtime.evaluate', { expression }).catch(() => undefined);
  }
}
