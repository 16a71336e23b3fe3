import type { BrowserContext } from 'playwright-core';

/** From the request for a page until it has an entry of that name among its times. */
export async function timeToMark(
  context: BrowserContext,
  address: string,
  name: string,
): Promise<number> {
  const start = Date.now();
  const page = await context.newPage();
  await page.goto(address);
  const reached = await page.waitForFunction((entryName) => {
    const [entry] = performance.getEntriesByName(entryName);
    return entry && performance.timeOrigin + entry.startTime;
  }, name);
  const time = (await reached.jsonValue()) ?? NaN;
  await page.close();
  return time - start;
}
