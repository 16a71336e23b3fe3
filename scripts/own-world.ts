import { afterAll, vi } from 'vitest';

/*
 * Test files follow each other in one process, which spares the time to start it. Each has modules of its
 * own all the same, and what it leaves running in the process ends with it.
 */
vi.resetModules();

const { setTimeout: startTimeout, setInterval: startInterval } = globalThis;
const timers = new Set<NodeJS.Timeout>();
globalThis.setTimeout = remembered(startTimeout);
globalThis.setInterval = remembered(startInterval);

/** As for `expect.poll`: Vitest gives up after a second, which a busy machine needs for itself. */
const WAIT_LIMIT_MS = 30_000;
const { waitFor } = vi;
vi.waitFor = (check, options = {}) =>
  waitFor(check, typeof options === 'number' ? options : { timeout: WAIT_LIMIT_MS, ...options });

const listeners = new Map(process.eventNames().map((name) => [name, process.rawListeners(name)]));

// The first hook to be set is the last to run.
afterAll(() => {
  vi.waitFor = waitFor;
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.unstubAllEnvs();
  Object.assign(globalThis, { setTimeout: startTimeout, setInterval: startInterval });
  for (const timer of timers) clearTimeout(timer);
  for (const name of process.eventNames()) {
    for (const listener of process.rawListeners(name)) {
      if (listeners.get(name)?.includes(listener)) continue;
      process.off(name, listener as () => void);
      if (name === 'exit') listener.call(process, 0);
    }
  }
});

/** The same function, whose timers are known. A proxy keeps what it carries, such as its promise form. */
function remembered<Start extends typeof startTimeout | typeof startInterval>(start: Start): Start {
  return new Proxy(start, {
    apply(target, self, args) {
      const timer = Reflect.apply(target, self, args) as NodeJS.Timeout;
      timers.add(timer);
      return timer;
    },
  });
}
