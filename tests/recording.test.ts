import type { PageBridge } from '@common/bridge/page-bridge';
import type { RawEvent } from '@common/time-assistant/records/capture';
import { getTodayStr } from '@common/time/local-day';
import type { Desktop } from '@dev/desktop/driver';
import { missingScreenPrograms, RealScreen } from '@dev/desktop/driver/real-screen';
import { createSignedInHome, type SignedInHome } from '@dev/profile/signed-in-home';
import { startTestSite, type TestSite } from '@dev/site/testing';
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import path from 'node:path';
import { afterAll, afterEach, beforeAll, beforeEach, expect, it } from 'vitest';
import { hasNativePackage, NATIVE_PACKAGE } from '../scripts/native-package';
import { openPlainPage } from './plain-page';

/** In the pages, where the functions given to `evaluate` run. */
declare const window: { desktop: PageBridge };

let site: TestSite;
let home: SignedInHome;
beforeAll(async () => {
  site = await startTestSite();
});
afterAll(() => site?.stop());

const settings = {
  _id: 'settings',
  type: 'settings' as const,
  timeAssistantEnabled: true,
  timeAssistantExcludedApps: ['Patience'],
  timeAssistantPrivateApps: ['Mail'],
  timeAssistantBlockedApps: ['Diary'],
  timeAssistantBlockedSites: ['clinic.example'],
};
beforeEach(async () => {
  home = await createSignedInHome(site, { documents: () => [settings] });
});
afterEach(() => home?.remove());

const eventsFolder = (): string => path.join(home.folder, '.config/LumivaneTimer/raw-events');

/** What is stored of windows, as "app: title". */
function storedWindows(): string[] {
  if (!existsSync(eventsFolder())) return [];
  return readdirSync(eventsFolder())
    .filter((file) => file.endsWith('.db'))
    .flatMap((file) => readFileSync(path.join(eventsFolder(), file), 'utf8').split('\n'))
    .filter((line) => line.includes('_change"'))
    .map((line) => JSON.parse(line) as RawEvent)
    .map(({ appName, windowTitle }) => `${appName}: ${windowTitle}`);
}

/** The files below the home that hold the text, in whichever of the usual encodings. */
function filesWith(text: string): string[] {
  const forms = [Buffer.from(text), Buffer.from(text, 'utf16le')];
  return readdirSync(home.folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => path.join(entry.parentPath, entry.name))
    .filter((file) => {
      const content = readFileSync(file);
      return forms.some((form) => content.includes(form));
    });
}

/** Brings a window to the front, until the app has looked if it still does. */
async function work(app: Desktop, application: string, title: string): Promise<void> {
  await app.foreground.show({ application, title });
  await app.waitFor('the app to look', async () => (await app.foreground.read()).isSeen);
}

async function waitForRecording(app: Desktop): Promise<void> {
  await app.foreground.show({ application: 'Excel', title: 'Budget' });
  await app.waitFor('the first window', () => Promise.resolve(storedWindows().length > 0));
}

it('leaves no trace of what rules and pauses exclude, in no file of the profile', async () => {
  // Linux has no icon in the tray.
  const { app } = await home.launch({ platform: 'win32' });
  await waitForRecording(app);
  await work(app, 'Diary', 'Unsaid 1');
  await work(app, 'Patience', 'Unsaid 2');
  await work(app, 'Mail', 'Unsaid 3');
  await work(app, 'firefox', 'Unsaid 4 — Mozilla Firefox Privater Modus');
  await work(app, 'Google Chrome', 'Unsaid 5 - Google Chrome (シークレット モード)');
  await work(app, 'firefox', 'Unsaid 6 at the Clinic — Mozilla Firefox');
  await work(app, 'Word', 'Offer');

  await app.menus.choose('tray', ['Pause Time Assistant', 'Until I resume']);
  await work(app, 'Word', 'Unsaid 7');
  await app.menus.choose('tray', ['Resume Time Assistant (paused)']);
  await work(app, 'Word', 'Letter');

  await app.power.raise('suspend');
  await work(app, 'Word', 'Unsaid 8');
  await work(app, 'Word', 'Report');
  await app.power.raise('resume');
  await app.waitFor('the window after the sleep', () =>
    Promise.resolve(storedWindows().includes('Word: Report')),
  );
  await app.quit();

  expect(storedWindows()).toEqual([
    'Excel: Budget',
    'Mail: ',
    'firefox: ',
    'Google Chrome: ',
    'Word: Offer',
    'Word: Letter',
    'Word: Report',
  ]);
  expect(filesWith('Budget')).toHaveLength(1);
  expect(filesWith('Unsaid')).toEqual([]);
}, 60_000);

it('deletes today while it records, and goes on with what is in front', async () => {
  const { app } = await home.launch();
  await waitForRecording(app);
  const page = await openPlainPage(app);
  await work(app, 'Word', 'Offer');
  await page.evaluate(([day, account]) => window.desktop.timeAssistantDeleteDay(day, account), [
    getTodayStr(),
    home.accounts[0].uuid,
  ] as const);
  await work(app, 'Word', 'Letter');
  await app.quit();
  expect(storedWindows()).toEqual(['Word: Offer', 'Word: Letter']);
  expect(filesWith('Budget')).toEqual([]);
});

const missing = [...missingScreenPrograms(), ...(hasNativePackage() ? [] : [NATIVE_PACKAGE])];
const unless = missing.length > 0 ? ` (skipped: install ${missing.join(', ')})` : '';

it.skipIf(missing.length > 0)(
  `sees real windows open, change and close${unless}`,
  async () => {
    const screen = await RealScreen.open();
    const sees = (window: string) =>
      expect.poll(() => storedWindows().at(-1), { timeout: 12_000 }).toBe(window);
    try {
      await home.launch({ foreground: 'system', environment: { DISPLAY: screen.display } });
      screen.openWindow('Letter', 'First draft');
      await sees('Letter: First draft');
      await screen.rename('Letter', 'Second – draft');
      await sees('Letter: Second – draft');
      screen.openWindow('Sheet', 'Sums');
      await sees('Sheet: Sums');
      await screen.closeWindow('Sheet');
      await sees('Letter: Second – draft');
      expect(storedWindows()).toHaveLength(4);
    } finally {
      screen.close();
    }
  },
  60_000,
);
