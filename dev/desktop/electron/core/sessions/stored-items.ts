import { setTimeout as pause } from 'node:timers/promises';
import { post } from '../channel';
import type { PageChannel } from '../channel';
import type { Engine } from '../engine';
import { evaluate } from '../pages/frames';
import type { PartitionFiles, StoredItems } from './partition-files';

interface StorageId {
  securityOrigin?: string;
  storageKey?: string;
  isLocalStorage: boolean;
}

const SAVE_AFTER = 200;
/** A test that attaches to a page just as it goes to its address can leave it there. A new one is free. */
const ANSWER_LIMIT = 5000;
const MOST_TRIES = 3;

/** Keeps the local storage of a lasting partition on disk, change by change. */
export class StoredItemsKeeper {
  readonly #files: PartitionFiles;
  readonly #items: StoredItems;
  #timer: NodeJS.Timeout | undefined;

  constructor(files: PartitionFiles) {
    this.#files = files;
    this.#items = files.readItems();
  }

  watch(channel: PageChannel): void {
    type Change = { storageId: StorageId; key: string; newValue: string };
    const put = ({ storageId, key, newValue }: Change): void =>
      this.#change(storageId, (items) => (items[key] = newValue));
    channel.on('DOMStorage.domStorageItemAdded', put);
    channel.on('DOMStorage.domStorageItemUpdated', put);
    channel.on('DOMStorage.domStorageItemRemoved', ({ storageId, key }: Change) => {
      this.#change(storageId, (items) => delete items[key]);
    });
    channel.on('DOMStorage.domStorageItemsCleared', ({ storageId }: Change) => {
      this.#change(storageId, (items) => {
        for (const key of Object.keys(items)) delete items[key];
      });
    });
    post(channel, 'DOMStorage.enable');
  }

  clear(): void {
    for (const origin of Object.keys(this.#items)) delete this.#items[origin];
    this.save();
  }

  /** Fills a new context before any of the app's pages can look into it. */
  async restore(engine: Engine, context: Promise<string>): Promise<void> {
    const origins = Object.entries(this.#items).filter(([, items]) => Object.keys(items).length);
    if (origins.length === 0) return;
    for (let tries = 0; tries < MOST_TRIES; tries += 1) {
      const page = engine.openPage(context);
      const filled = fill(page.channel, origins).then(
        () => true,
        () => false,
      );
      const isFilled = await Promise.race([filled, pause(ANSWER_LIMIT).then(() => false)]);
      post(page.channel, 'Page.close');
      if (isFilled) return;
    }
  }

  save(): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
    this.#files.writeItems(this.#items);
  }

  #change(storageId: StorageId, apply: (items: Record<string, string>) => unknown): void {
    const origin = storageId.securityOrigin || storageId.storageKey?.replace(/\^.*/, '');
    if (!origin || !storageId.isLocalStorage) return;
    apply((this.#items[origin] ??= {}));
    this.#timer ??= setTimeout(() => this.save(), SAVE_AFTER).unref();
  }
}

async function fill(
  channel: PageChannel,
  origins: readonly [string, Record<string, string>][],
): Promise<void> {
  channel.on('Fetch.requestPaused', ({ requestId }: { requestId: string }) => {
    post(channel, 'Fetch.fulfillRequest', {
      requestId,
      responseCode: 200,
      responseHeaders: [{ name: 'Content-Type', value: 'text/html' }],
    });
  });
  post(channel, 'Fetch.enable', { patterns: [{ urlPattern: '*' }] });
  // While a test looks on, a page that is sent on before it runs may never answer.
  await channel.send('Runtime.runIfWaitingForDebugger');
  for (const [origin, items] of origins) {
    await channel.send('Page.navigate', { url: origin });
    await evaluate(channel, `Object.assign(localStorage, ${JSON.stringify(items)}), 0`);
  }
}
