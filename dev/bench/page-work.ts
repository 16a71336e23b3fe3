import type { Locator, Page } from 'playwright-core';
import { median } from './figures';

/**
 * Lets the page time itself, from the moment an event arrives until everything that follows from it
 * is laid out. Measured from here, the way of the key press would count too.
 */
export async function workOf(page: Page, event: string, act: () => Promise<void>): Promise<number> {
  const meter = await page.evaluateHandle(
    (name) => ({
      time: new Promise<number>((resolve) => {
        const { port1, port2 } = new MessageChannel();
        let start = 0;
        port2.onmessage = () => {
          document.body.getBoundingClientRect();
          resolve(performance.now() - start);
        };
        window.addEventListener(
          name,
          () => {
            start = performance.now();
            port1.postMessage(null);
          },
          { capture: true, once: true },
        );
      }),
    }),
    event,
  );
  await act();
  return meter.evaluate(({ time }) => time);
}

/** Milliseconds that the page computes for what is done, painting included; a busy machine adds none. */
export async function createWorkMeter(
  page: Page,
): Promise<(act: () => Promise<void>) => Promise<number>> {
  const session = await page.context().newCDPSession(page);
  await session.send('Performance.enable', { timeDomain: 'threadTicks' });

  async function workSoFar(): Promise<number> {
    await page.evaluate(
      () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve))),
    );
    const { metrics } = await session.send('Performance.getMetrics');
    return (metrics.find(({ name }) => name === 'TaskDuration')?.value ?? NaN) * 1000;
  }

  return async (act) => {
    const before = await workSoFar();
    await act();
    return (await workSoFar()) - before;
  };
}

/**
 * The median of each act over the rounds: what is slow by itself is slow every time, while a busy
 * computer only ever spoils one.
 */
export async function measureInRounds(
  page: Page,
  rounds: number,
  acts: readonly (() => Promise<void>)[],
): Promise<number[]> {
  const workFor = await createWorkMeter(page);
  const times = acts.map((): number[] => []);
  for (let round = 0; round < rounds; round += 1) {
    for (const [index, act] of acts.entries()) {
      times[index]?.push(await workFor(act));
    }
  }
  return times.map(median);
}

/** In pixels. */
export const SCROLL_STEP = 120;

/** What the page computes for each step of a way down a list; each round begins at the top again. */
export async function measureScrolling(
  page: Page,
  scroller: Locator,
  { steps, rounds }: { steps: number; rounds: number },
): Promise<number[]> {
  // Found once: to look for it is work of the page, too.
  const list = await scroller.evaluateHandle((element) => element);
  const scrollTo = (top: number) => () =>
    list.evaluate((element, place) => element.scrollTo(0, place), top);
  const way = Array.from({ length: steps }, (_, step) => scrollTo(SCROLL_STEP * (step + 1)));
  const [, ...frames] = await measureInRounds(page, rounds, [scrollTo(0), ...way]);
  return frames;
}
