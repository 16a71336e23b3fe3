import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { Connection } from '../server/connection';
import { Picture } from './picture';

const shown: string[] = [];
const ready: ((image: object) => void)[] = [];
const tab = Object.assign(new EventTarget(), {
  hidden: false,
  createElement: () => ({
    remove: vi.fn(),
    getContext: () => ({
      clearRect: vi.fn(),
      drawImage: ({ name }: { name: string }): void => void shown.push(name),
    }),
  }),
});
const unwatch = vi.fn();
const watch = vi.fn<Connection['watch']>(() => unwatch);
let picture: Picture;

beforeEach(() => {
  vi.stubGlobal('document', tab);
  vi.stubGlobal('createImageBitmap', () => new Promise((resolve) => ready.push(resolve)));
  picture = new Picture({ watch } as unknown as Connection, 'page');
});
afterEach(() => {
  picture.end();
  vi.unstubAllGlobals();
  vi.clearAllMocks();
});

it('shows how a page looks at last, also when an older picture is ready later', async () => {
  const drawn = vi.fn();
  for (let count = 0; count < 2; count += 1) watch.mock.lastCall?.[1](new Uint8Array(), drawn);
  ready[1]?.({ name: 'list closed', close: vi.fn() });
  await vi.waitFor(() => expect(drawn).toHaveBeenCalledTimes(1));
  ready[0]?.({ name: 'list open', close: vi.fn() });
  await vi.waitFor(() => expect(drawn).toHaveBeenCalledTimes(2));
  expect(shown).toEqual(['list closed']);
});

it('has the app draw nothing while the browser shows another tab', () => {
  const show = (isShown: boolean): void => {
    tab.hidden = !isShown;
    tab.dispatchEvent(new Event('visibilitychange'));
  };
  const watched = (): number => watch.mock.calls.length - unwatch.mock.calls.length;
  show(false);
  expect(watched()).toBe(0);
  show(true);
  expect(watched()).toBe(1);
});
