import type { WebSocket } from 'ws';
import type { PageChannel } from '../electron/core/channel';
import { openPageChannel } from '../electron/core/engine';
import { pageByTarget } from '../electron/core/pages/page-registry';
import { FRAME_HEADER } from './protocol';

interface Watch {
  stream: number;
  targetId: string;
}

interface Frame {
  data: string;
  /** Names the screencast, not the picture. */
  sessionId: number;
}

/** A page that shows nothing new for so long has come to rest. */
const REST_MS = 150;

/**
 * Sends a page's picture each time it changes. The client acknowledges each one when it has drawn
 * it. Chromium doesn't hold back what comes too early but drops it, also the last picture of a fade
 * or of a new size, so a page that has come to rest is pictured until nothing new shows.
 */
export class PictureStream {
  private channel?: PageChannel;
  private closed = false;
  private last = '';
  private underWay = 0;
  private restTimer?: NodeJS.Timeout;

  constructor(
    private readonly watch: Watch,
    private readonly socket: WebSocket,
  ) {
    // A page that closes meanwhile has no picture any more.
    this.open().catch(() => this.close());
  }

  private async open(): Promise<void> {
    const channel = await openPageChannel(this.watch.targetId);
    this.channel = channel;
    if (this.closed) {
      channel.close();
      return;
    }
    channel.on('Page.screencastFrame', (frame: Frame) => this.send(frame));
    // The pictures end with the page's process.
    channel.on('Inspector.targetReloadedAfterCrash', () => this.beginAgain());
    const enabled = ['Inspector', 'Page'].map((domain) => channel.send(`${domain}.enable`));
    await Promise.all([...enabled, this.begin()]);
  }

  private send({ data, sessionId }: Frame): void {
    if (data === this.last) {
      this.release(sessionId);
      return;
    }
    this.last = data;
    this.underWay += 1;
    clearTimeout(this.restTimer);
    const header = Buffer.alloc(FRAME_HEADER);
    header.writeUInt32BE(this.watch.stream, 0);
    header.writeUInt32BE(sessionId, 4);
    this.socket.send(Buffer.concat([header, Buffer.from(data, 'base64')]));
  }

  /** Chromium may take the next picture. */
  private release(sessionId: number): void {
    this.channel?.send('Page.screencastFrameAck', { sessionId }).catch(() => undefined);
  }

  private async begin(): Promise<void> {
    // PNG keeps text crisp and clear places clear, at the same rate and size as a good JPEG.
    await this.channel?.send('Page.startScreencast', { format: 'png' });
  }

  private beginAgain(): void {
    this.channel
      ?.send('Page.stopScreencast')
      .then(() => this.begin())
      .catch(() => undefined);
  }

  acknowledge(frame: number): void {
    this.release(frame);
    this.underWay -= 1;
    if (this.underWay === 0) this.restTimer = setTimeout(() => this.beginAgain(), REST_MS);
  }

  close(): void {
    this.closed = true;
    clearTimeout(this.restTimer);
    this.channel?.close();
    pageByTarget(this.watch.targetId)?.look.restoreColors();
  }
}
