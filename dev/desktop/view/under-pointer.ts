import type { Connection } from '../server/connection';
import type { PointerPlace } from '../server/protocol';
import type { WindowFrame } from './window-frame';

/** What a page has under the pointer. It is asked while the pointer moves, one question at a time. */
export class UnderPointer {
  place: PointerPlace = { cursor: 'default', drags: false, title: '' };
  private wanted: { x: number; y: number } | undefined;
  private asking: Promise<void> | undefined;

  constructor(
    private readonly connection: Connection,
    private readonly frame: WindowFrame,
  ) {}

  look(x: number, y: number): void {
    this.wanted = { x, y };
    this.asking ??= this.ask().finally(() => (this.asking = undefined));
  }

  /** The place where the pointer is now, not where it was a moment ago. */
  async settled(): Promise<PointerPlace> {
    await this.asking;
    return this.place;
  }

  private async ask(): Promise<void> {
    const { content } = this.frame;
    while (this.wanted) {
      const page = this.frame.pageAt(this.wanted.x, this.wanted.y);
      this.wanted = undefined;
      // A page that leaves meanwhile has nothing under the pointer any more.
      if (page) this.place = await this.connection.probe(page).catch(() => this.place);
      content.style.cursor = this.place.cursor;
      content.title = this.place.title;
    }
  }
}
