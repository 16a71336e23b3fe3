import type { PageChannel } from '../channel';
import type { Frames, WebFrameMain } from './frames';

interface RequestedNavigation {
  frameId: string;
  reason: string;
  disposition: string;
}

/** Tells which origin asked for a request. What the app itself loads has none. */
export class Initiators {
  readonly #asked = new Map<string, string>();
  readonly #ofDocument = new Map<string, string | undefined>();

  constructor(channel: PageChannel, frames: Frames) {
    channel.on('Page.frameRequestedNavigation', (event: RequestedNavigation) => {
      const { frameId, reason, disposition } = event;
      if (disposition !== 'currentTab') return;
      const frame = frames.get(frameId);
      const asker = reason === 'initialFrameNavigation' ? frame.parent : frame;
      this.#asked.set(frameId, (asker ?? frame).origin);
    });
    // The browser says so of every navigation, whoever wanted it.
    channel.on('Page.frameStartedNavigating', ({ frameId }: { frameId: string }) => {
      this.#ofDocument.set(frameId, this.#asked.get(frameId));
      this.#asked.delete(frameId);
    });
  }

  /** Holds through redirects. */
  of(frame: WebFrameMain, isDocument: boolean): string | undefined {
    return isDocument ? this.#ofDocument.get(frame.frameToken) : frame.origin;
  }
}
