import { EventEmitter } from 'node:events';
import { expect, it, vi } from 'vitest';
import { recordEvents } from '../browser-fixture';
import type { PageChannel } from '../channel';
import { Frames } from './frames';
import { Navigation } from './navigation';
import { listenToConsole } from './page-console';

it("tells a document's lines after its arrival, however late the browser answers", async () => {
  const browser = new EventEmitter();
  let answer = (_history: object): void => undefined;
  const history = new Promise<object>((resolve) => (answer = resolve));
  const channel = {
    send: () => history,
    on: (event: string, listener: (params: unknown) => void) => browser.on(event, listener),
    close: () => undefined,
  } as unknown as PageChannel;
  const events = new EventEmitter();
  const frames = new Frames(channel);
  listenToConsole(channel, frames, new Navigation(channel, frames, events), events);
  const seen = recordEvents(events, ['did-navigate', 'console-message']);

  browser.emit('Page.frameNavigated', {
    frame: { id: 'main', loaderId: 'first', url: 'https://acme.example/' },
  });
  browser.emit('Runtime.consoleAPICalled', {
    type: 'log',
    args: [{ type: 'string', value: 'Here' }],
  });
  answer({ currentIndex: 0, entries: [] });
  await vi.waitFor(() => expect(seen).toEqual(['did-navigate', 'console-message']));
});
