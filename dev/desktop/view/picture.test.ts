import { afterEach, expect, it, vi } from 'vitest';
import type { Connection } from '../server/connection';
import { Picture } from './picture';

afterEach(() => vi.unstubAllGlobals());

it('shows how a page looks at last, also when an older picture is ready later', async () => {
  const shown: string[] = [];
  const drawImage = ({ name }: { name: string }): void => void shown.push(name);
  const getContext = () => ({ clearRect: vi.fn(), drawImage });
  vi.stubGlobal('document', { createElement: () => ({ getContext }) });
  const ready: ((image: object) => void)[] = [];
  vi.stubGlobal('createImageBitmap', () => new Promise((resolve) => ready.push(resolve)));
  const watch = vi.fn<Connection['watch']>();
  new Picture({ watch } as unknown as Connection, 'page');

  const drawn = vi.fn();
  for (let count = 0; count < 2; count += 1) watch.mock.lastCall?.[1](new Uint8Array(), drawn);
  ready[1]?.({ name: 'list closed', close: vi.fn() });
  await vi.waitFor(() => expect(drawn).toHaveBeenCalledTimes(1));
  ready[0]?.({ name: 'list open', close: vi.fn() });
  await vi.waitFor(() => expect(drawn).toHaveBeenCalledTimes(2));
  expect(shown).toEqual(['list closed']);
});
