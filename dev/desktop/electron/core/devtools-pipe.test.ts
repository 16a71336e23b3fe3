import { once } from 'node:events';
import { PassThrough } from 'node:stream';
import { expect, it } from 'vitest';
import { DevToolsPipe } from './devtools-pipe';

it('lets promises go on between two events, also when those come at once', async () => {
  const input = new PassThrough();
  const { browser } = new DevToolsPipe(new PassThrough(), input);
  const seen: string[] = [];
  async function follow(name: string): Promise<void> {
    seen.push(name);
    for (let step = 0; step < 10; step += 1) await Promise.resolve();
    seen.push(`what ${name} began`);
  }
  const names = ['first', 'second', 'third'];
  for (const name of names) browser.on(name, () => void follow(name));
  const last = new Promise((resolve) => browser.on('last', resolve));
  input.write([...names, 'last'].map((method) => `${JSON.stringify({ method })}\0`).join(''));
  await last;
  expect(seen).toEqual(names.flatMap((name) => [name, `what ${name} began`]));

  // What has come before the end is still read.
  input.end(`${JSON.stringify({ method: 'first' })}\0${JSON.stringify({ method: 'second' })}\0`);
  await once(input, 'close');
  expect(seen.filter((name) => names.includes(name))).toEqual([...names, 'first', 'second']);
});
