import { openGallery } from './open-gallery';
import type { Locator, Page } from 'playwright-core';

/** A red dot. */
const PNG =
  'iVBORw0KGgoAAAANSUhEUgAAAAUAAAAFCAYAAACNbyblAAAAHElEQVQI12P4//8/w38GIAXDIBKE0DHxgljNBAAO9TXL0Y4OHwAAAABJRU5ErkJggg==';

export interface Clipboard {
  html?: string;
  plain?: string;
  /** Types of image files. */
  images?: string[];
}

export interface OpenEditor {
  page: Page;
  text: Locator;
  button(name: string): Locator;
  /** What the editor's host has. */
  markdown(): Promise<string | null>;
  /** An empty text with the cursor in it. */
  clear(): Promise<void>;
  /** Keys in braces are pressed, everything else is typed. */
  write(keys: string): Promise<void>;
  paste(clipboard: Clipboard): Promise<void>;
  close(): Promise<void>;
}

/** The editor in a browser, for tests that use it as a person does. */
export async function openEditor(): Promise<OpenEditor> {
  const gallery = await openGallery();
  const page = await gallery.openStory('MarkdownEditor');
  const text = page.getByRole('textbox', { name: 'Write something…' }).first();
  const button = (name: string) => page.getByRole('button', { name, exact: true }).first();
  return {
    page,
    text,
    button,
    close: gallery.close,
    markdown: () => page.locator('pre:not(.markdown-content pre)').textContent(),

    async clear() {
      await button('Clear').click();
      await text.click();
    },

    async write(keys) {
      for (const part of keys.split(/(\{[^}]+\})/)) {
        if (part.startsWith('{')) await page.keyboard.press(part.slice(1, -1));
        else await page.keyboard.type(part);
      }
    },

    paste: ({ html, plain, images = [] }) =>
      text.evaluate(
        async (element, clipboard) => {
          const data = new DataTransfer();
          if (clipboard.html) data.setData('text/html', clipboard.html);
          if (clipboard.plain) data.setData('text/plain', clipboard.plain);
          const content = await (await fetch(`data:image/png;base64,${clipboard.png}`)).blob();
          clipboard.images.forEach((type, index) =>
            data.items.add(new File([content], `dot ${index + 1}`, { type })),
          );
          const options = { clipboardData: data, bubbles: true, cancelable: true };
          element.dispatchEvent(new ClipboardEvent('paste', options));
        },
        { html, plain, images, png: PNG },
      ),
  };
}
