import { setImmediate as nextTurn } from 'node:timers/promises';
import v8 from 'node:v8';
import vm from 'node:vm';
import { expect, it } from 'vitest';
import { createCrossing } from './world-crossing';

type Listener = () => string;
interface Api {
  subscribe(listener: Listener, again: Listener): void;
  call(): string | undefined;
  unsubscribe(): void;
}

function crossWorlds(): Api {
  const node = new EventTarget();
  const pageSide = createCrossing(node, 'to-page', 'to-preload');
  const preloadSide = createCrossing(node, 'to-preload', 'to-page');
  let api: unknown;
  pageSide.onExpose((_name, exposed) => (api = exposed));
  let listener: Listener | undefined;
  preloadSide.expose('desktop', {
    subscribe: (given: Listener) => void (listener = given),
    call: () => listener?.(),
    unsubscribe: () => void (listener = undefined),
  });
  return api as Api;
}

it('keeps a function for as long as the other world can call it', async () => {
  v8.setFlagsFromString('--expose-gc');
  const collect = vm.runInNewContext('gc') as () => void;
  const api = crossWorlds();
  const subscribe = (): WeakRef<Listener> => {
    const listener = () => 'heard';
    api.subscribe(listener, listener);
    return new WeakRef(listener);
  };
  const listener = subscribe();
  for (let turn = 0; turn < 5; turn++) {
    await nextTurn();
    collect();
  }
  expect(api.call()).toBe('heard');

  api.unsubscribe();
  await expect
    .poll(() => {
      collect();
      // A failed look would hold the function itself.
      return listener.deref() === undefined;
    })
    .toBe(true);
  // What was exposed can still be called.
  expect(api.call()).toBeUndefined();
});
