import { post } from '../channel';
import type { PageChannel } from '../channel';

type EditCommand = 'undo' | 'redo' | 'cut' | 'copy' | 'paste' | 'delete' | 'selectAll';

/** The edit commands of menus. The browser runs one along with a key that itself does nothing. */
export class PageEditing {
  readonly #channel: PageChannel;

  constructor(channel: PageChannel) {
    this.#channel = channel;
  }

  run(command: EditCommand): void {
    post(this.#channel, 'Input.dispatchKeyEvent', { type: 'rawKeyDown', commands: [command] });
  }

  async insertText(text: string): Promise<void> {
    await this.#channel.send('Input.insertText', { text });
  }
}
