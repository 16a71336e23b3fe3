import type { WebFrameMain } from './frames';

const world = 'inserted-styles';

/** Style sheets that the app lays over a page, until it shows another document. */
export class PageStyles {
  readonly #frame: () => WebFrameMain;
  #last = 0;

  constructor(frame: () => WebFrameMain) {
    this.#frame = frame;
  }

  /** A user's sheet ranks below the page's own, so it is put in front of them. */
  async insert(css: string, isUserSheet: boolean): Promise<string> {
    const key = String(++this.#last);
    const order = isUserSheet
      ? '[sheet, ...document.adoptedStyleSheets]'
      : '[...document.adoptedStyleSheets, sheet]';
    await this.#frame().executeInWorld(
      world,
      `{ const sheet = new CSSStyleSheet();
        sheet.replaceSync(${JSON.stringify(css)});
        (globalThis.insertedSheets ??= new Map()).set(${JSON.stringify(key)}, sheet);
        document.adoptedStyleSheets = ${order}; 0 }`,
    );
    return key;
  }

  async remove(key: string): Promise<void> {
    await this.#frame().executeInWorld(
      world,
      `{ const sheet = globalThis.insertedSheets?.get(${JSON.stringify(key)});
        document.adoptedStyleSheets = document.adoptedStyleSheets.filter((one) => one !== sheet); 0 }`,
    );
  }
}
