import type { Connection } from '../server/connection';

/** A canvas that shows a page as it looks now. */
export class Picture {
  readonly canvas = document.createElement('canvas');
  private readonly context = this.canvas.getContext('2d');
  private stop?: () => void;
  private received = 0;
  private shown = 0;

  constructor(
    private readonly connection: Connection,
    readonly targetId: string,
  ) {
    this.follow();
    document.addEventListener('visibilitychange', this.follow);
  }

  /** While the browser shows another tab, the app needn't draw for this one. */
  private readonly follow = (): void => {
    this.stop?.();
    this.stop = document.hidden
      ? undefined
      : this.connection.watch(this.targetId, (picture, drawn) => void this.draw(picture, drawn));
  };

  private async draw(picture: Uint8Array<ArrayBuffer>, drawn: () => void): Promise<void> {
    this.received += 1;
    const number = this.received;
    try {
      const image = await createImageBitmap(new Blob([picture], { type: 'image/png' }));
      // A plain picture is ready sooner than a full one that came before it.
      if (number < this.shown) return;
      this.shown = number;
      if (this.canvas.width !== image.width || this.canvas.height !== image.height) {
        this.canvas.width = image.width;
        this.canvas.height = image.height;
      }
      this.context?.clearRect(0, 0, image.width, image.height);
      this.context?.drawImage(image, 0, 0);
      image.close();
    } finally {
      drawn();
    }
  }

  end(): void {
    document.removeEventListener('visibilitychange', this.follow);
    this.stop?.();
    this.canvas.remove();
  }
}
