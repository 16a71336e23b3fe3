import { Buffer } from 'node:buffer';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { WebSocket } from 'ws';
import type { PageChannel } from '../electron/core/channel';
import { PictureStream } from './picture-stream';
import { FRAME_HEADER } from './protocol';

type Listener = (params: unknown) => void;

/** A page that shows a text. Its pictures are dropped while one is under way, as in Chromium. */
class ShownPage implements PageChannel {
  private readonly listeners = new Map<string, Listener>();
  private text = 'first';
  private underWay = false;

  on<Params>(event: string, listener: (params: Params) => void): () => void {
    this.listeners.set(event, listener as Listener);
    return () => this.listeners.delete(event);
  }

  send<Result>(method: string): Promise<Result> {
    if (method === 'Page.screencastFrameAck' || method === 'Page.stopScreencast')
      this.underWay = false;
    if (method === 'Page.startScreencast') this.picture();
    return Promise.resolve(undefined as Result);
  }

  close(): void {
    this.listeners.clear();
  }

  show(text: string): void {
    this.text = text;
    this.picture();
  }

  /** The page's process ended and another took its place, whose pictures nobody asked for yet. */
  comeBack(text: string): void {
    this.text = text;
    this.listeners.get('Inspector.targetReloadedAfterCrash')?.({});
  }

  private picture(): void {
    if (this.underWay) return;
    this.underWay = true;
    const data = Buffer.from(this.text).toString('base64');
    this.listeners.get('Page.screencastFrame')?.({ data, sessionId: 1 });
  }
}

let page: ShownPage;
let stream: PictureStream;
let seen: string[];

vi.mock('../electron/core/engine', () => ({ openPageChannel: () => Promise.resolve(page) }));

beforeEach(async () => {
  vi.useFakeTimers();
  page = new ShownPage();
  seen = [];
  const send = (frame: Buffer): void => void seen.push(frame.subarray(FRAME_HEADER).toString());
  stream = new PictureStream({ stream: 1, targetId: 'page' }, { send } as unknown as WebSocket);
  await vi.advanceTimersByTimeAsync(0);
});
afterEach(() => {
  stream.close();
  vi.useRealTimers();
});

it('shows how a page looks at last, however late its pictures are drawn', async () => {
  page.show('half faded');
  page.show('faded');
  stream.acknowledge(1);
  await vi.advanceTimersByTimeAsync(1000);
  expect(seen).toEqual(['first', 'faded']);

  stream.acknowledge(1);
  await vi.advanceTimersByTimeAsync(1000);
  expect(seen).toHaveLength(2);
});

it('goes on with a page whose process came back', async () => {
  stream.acknowledge(1);
  page.comeBack('anew');
  await vi.advanceTimersByTimeAsync(0);
  expect(seen).toEqual(['first', 'anew']);
});
