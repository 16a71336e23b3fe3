import { EventEmitter } from 'node:events';
import { expect, it, vi } from 'vitest';
import type { PageChannel } from '../channel';
import { OrderedChannel } from '../ordered-channel';
import { Frames } from './frames';
import { Navigation } from './navigation';
import { listenToConsole } from './page-console';

it('tells each document before what it does, however late the browser answers', async () => {
  const browser = new EventEmitter();
  const answers: ((history: object) => void)[] = [];
  const target = {
    send: () => new Promise((resolve) => answers.push(resolve)),
    on: (event: string, listener: (params: unknown) => void) => browser.on(event, listener),
    close: () => undefined,
  } as unknown as PageChannel;
  const channel = new OrderedChannel(target, setImmediate);
  const events = new EventEmitter();
  const frames = new Frames(channel);
  new Navigation(channel, frames, events);
  listenToConsole(channel, frames, events);
  const seen: string[] = [];
  events.on('did-navigate', (_event, url: string) => seen.push(url));
  events.on('console-message', ({ message }: { message: string }) => seen.push(message));

  for (const place of ['first', 'second']) {
    const frame = { id: 'main', loaderId: place, url: `https://acme.example/${place}` };
    browser.emit('Page.frameNavigated', { frame });
    const args = [{ type: 'string', value: `the ${place}` }];
    browser.emit('Runtime.consoleAPICalled', { type: 'log', args });
  }
  channel.inOrder(() => seen.push('its end'));
  for (const count of [1, 2]) {
    await vi.waitFor(() => expect(answers).toHaveLength(count));
    answers.at(-1)?.({ currentIndex: 0, entries: [] });
  }
  await vi.waitFor(() => expect(seen).toContain('its end'));
  expect(seen).toEqual([
    'https://acme.example/first',
    'the first',
    'https://acme.example/second',
    'the second',
    'its end',
  ]);
});
