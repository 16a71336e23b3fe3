import { announceChange, provideControl } from '../../controls';

declare module '../../controls' {
  interface Controls {
    'clipboard.read': () => Promise<string>;
    /** As if the person copied this in another app. */
    'clipboard.set': (text: string) => Promise<void>;
    'clipboard.fail': (failing: { reads?: boolean; writes?: boolean }) => void;
  }
}

type ClipboardData = ConstructorParameters<typeof Electron.ClipboardItem>[0];

export class ClipboardItem {
  constructor(private readonly data: ClipboardData) {}

  get types(): string[] {
    return Object.keys(this.data);
  }

  async getType(type: string): Promise<Blob> {
    const value = await this.data[type];
    if (value === undefined)
      throw new DOMException(`The type '${type}' was not found`, 'NotFoundError');
    if (typeof value === 'string') return new Blob([value], { type });
    if (value instanceof Blob) return value;
    throw new TypeError('Bookmarks are unknown to this clipboard');
  }
}

/** Where the text lies: the browser's own clipboard when there is one, so that pages share it. */
export interface TextStore {
  read(): Promise<string>;
  write(text: string): Promise<void>;
}

function memoryStore(): TextStore {
  let text = '';
  return {
    read: () => Promise.resolve(text),
    write: async (next) => {
      text = next;
    },
  };
}

let store = memoryStore();
let written: { text: string; items: ClipboardItem[] } = { text: '', items: [] };
let failing: { reads?: boolean; writes?: boolean } = {};

export function connectClipboard(next: TextStore): void {
  store = next;
}

async function put(text: string, items: ClipboardItem[]): Promise<void> {
  written = { text, items };
  await store.write(text);
}

const textItems = (text: string): ClipboardItem[] =>
  text ? [new ClipboardItem({ 'text/plain': text })] : [];

export const clipboard = {
  async readText(): Promise<string> {
    if (failing.reads) throw new Error('The clipboard could not be read');
    return store.read();
  },

  async writeText(text: string): Promise<void> {
    if (failing.writes) throw new Error('The clipboard could not be written');
    await put(text, textItems(text));
    announceChange({ topic: 'clipboard' });
  },

  async read(): Promise<ClipboardItem[]> {
    const text = await this.readText();
    return text === written.text ? written.items : textItems(text);
  },

  async write(items: ClipboardItem[]): Promise<void> {
    if (failing.writes) throw new Error('The clipboard could not be written');
    const textItem = items.find((item) => item.types.includes('text/plain'));
    await put(textItem ? await (await textItem.getType('text/plain')).text() : '', items);
    announceChange({ topic: 'clipboard' });
  },

  async has(type: string): Promise<boolean> {
    return (await this.read()).some((item) => item.types.includes(type));
  },

  clear(): void {
    void put('', []);
  },
};

provideControl('clipboard.read', () => store.read());
provideControl('clipboard.set', (text) => put(text, textItems(text)));
provideControl('clipboard.fail', (next) => {
  failing = next;
});
