import type { SettingsRecord } from '@common/settings/records';
import type { Desktop, LaunchOptions } from '@dev/desktop/driver';
import { startTestSite, type TestSite } from '@dev/site/testing';
import type { Page } from 'playwright-core';
import * as people from './activity/people';
import { recordedDocuments } from './activity/recorded-documents';
import { createSignedInHome, type SignedInHome } from './signed-in-home';

/** Somebody whose working day was recorded. */
export type RecordedPerson = keyof typeof people;

export interface RecordedDayScene {
  site: TestSite;
  home: SignedInHome;
  app: Desktop;
  /** The Time Assistant's tab, which shows today. */
  page: Page;
  end(): Promise<void>;
}

interface SceneOptions {
  /** Whose yesterday and day before stand on the computer. */
  person?: RecordedPerson;
  /** On so many sites, an account each; the first one's day was recorded. */
  installations?: number;
  settings?: Partial<SettingsRecord>;
  launch?: LaunchOptions;
}

export const isRecordedPerson = (name: string): name is RecordedPerson => name in people;

/** The Time Assistant's tab of the built app, with recorded days behind it. */
export async function openRecordedDays({
  person = 'developer',
  installations,
  settings,
  launch,
}: SceneOptions = {}): Promise<RecordedDayScene> {
  const site = await startTestSite();
  const home = await createSignedInHome(site, {
    installations,
    documents: ([account]) => [
      { _id: 'settings', type: 'settings' as const, timeAssistantEnabled: true, ...settings },
      ...[-1, -2].flatMap((days) => recordedDocuments(people[person], account?.uuid ?? '', days)),
    ],
  });
  const end = async (): Promise<void> => {
    await home.remove();
    await site.stop();
  };
  try {
    const { app, strip } = await home.launch(launch);
    // The strip is busy until its first tab is there.
    await app.waitForPage(home.accounts[0].account.installation.url);
    return { site, home, app, page: await openTimeAssistant(app, strip), end };
  } catch (error) {
    await end();
    throw error;
  }
}

export async function openTimeAssistant(app: Desktop, strip: Page): Promise<Page> {
  await strip.getByRole('button', { name: 'Options', exact: true }).click();
  const menu = await app.waitForPage('tab-menu');
  await menu.getByRole('menuitem', { name: 'Time Assistant', exact: true }).click();
  const page = await app.waitForPage('time-assistant-window');
  // It goes by that name before it is there.
  await page.waitForURL(({ protocol }) => protocol === 'file:');
  return page;
}
