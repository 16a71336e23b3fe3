import type { WebSocket } from 'ws';
import type { PageChannel } from '../electron/core/channel';
import { openPageChannel } from '../electron/core/engine';
import { pageByTarget } from '../electron/core/pages/page-registry';
import { FRAME_HEADER } from './protocol';

interface Watch {
  stream: number;
  targetId: string;
}

/**
 * Sends a page's picture each time it changes. Chromium holds the next frame back until one is
 * acknowledged, which the client does when it has drawn it: a slow client gets fewer frames, not
 * older ones.
 */
export class PictureStream {
  private channel?: PageChannel;
  private closed = false;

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
    channel.on<{ data: string; sessionId: number }>('Page.screencastFrame', (frame) => {
      const header = Buffer.alloc(FRAME_HEADER);
      header.writeUInt32BE(this.watch.stream, 0);
      header.writeUInt32BE(frame.sessionId, 4);
      this.socket.send(Buffer.concat([header, Buffer.from(frame.data, 'base64')]));
    });
    await channel.send('Page.enable');
    // PNG keeps text crisp and clear places clear, at the same rate and size as a good JPEG.
    await channel.send('Page.startScreencast', { format: 'png' });
  }

  acknowledge(frame: number): void {
    this.channel?.send('Page.screencastFrameAck', { sessionId: frame }).catch(() => undefined);
  }

  close(): void {
    this.closed = true;
    this.channel?.close();
    pageByTarget(this.watch.targetId)?.look.restoreColors();
  }
}
