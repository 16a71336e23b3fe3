import '@main/index';
import { app, webContents, type WebContents } from 'electron';
import { setTimeout as wait } from 'node:timers/promises';

/*
 * The app, which chooses two of its tabs in turns and writes how long each took to be painted. It
 * measures itself, since a driver that is attached to pages keeps hidden ones painting.
 */

const SWITCHES = 15;
const NOW = 'performance.timeOrigin + performance.now()';

const loadedPage = (address: string): WebContents | undefined =>
  webContents
    .getAllWebContents()
    .find((page) => page.getURL().includes(address) && !page.isLoading());

/** Tries until there is a result. */
async function untilFound<Value>(find: () => Promise<Value | undefined>): Promise<Value> {
  for (;;) {
    const value = await find();
    if (value) return value;
    await wait(100);
  }
}

async function measure(ids: string[]): Promise<number[]> {
  // The strip has asked for a page, so it is there.
  await untilFound(async () => loadedPage('https://'));
  const strip = await untilFound(async () => loadedPage('/tab-window/'));
  const choose = (tabId: string): Promise<number> =>
    strip.executeJavaScript(
      `(() => {
        const now = ${NOW};
        window.desktop.channels.send('tab-switch', { tabId: '${tabId}' });
        return now;
      })()`,
    );
  const tabs: { id: string; page: WebContents }[] = [];
  for (const id of ids) {
    const page = await untilFound(async () => {
      // The strip may not have asked for the tab yet.
      await choose(id);
      return loadedPage(`/app/tasks/${id}`);
    });
    tabs.push({ id, page });
  }
  const times: number[] = [];
  for (let round = 0; round < SWITCHES; round += 1) {
    for (const { id, page } of tabs) {
      // Nothing is drawn while the page is hidden. What a frame puts off runs when it is painted.
      await page.executeJavaScript(
        `window.painted = new Promise((done) =>
          requestAnimationFrame(() => setTimeout(() => done(${NOW})))); 0`,
      );
      const chosen = await choose(id);
      times.push((await page.executeJavaScript('window.painted')) - chosen);
    }
  }
  return times;
}

void app.whenReady().then(async () => {
  const ids = process.argv.filter((argument) => /^\d+$/.test(argument));
  console.log(`times:${JSON.stringify(await measure(ids))}`);
  app.quit();
});
