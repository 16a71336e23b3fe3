import type { DayTimeline } from '@common/time-assistant/records/day';
import { addDays } from '@common/time/days';
import { tsToLocalDateStr } from '@common/time/local-day';
import { developer } from '@dev/profile/activity/people';
import { RecordedDay } from '@dev/profile/activity/recorded-day';
import { createSignedInHome, type SignedInHome } from '@dev/profile/signed-in-home';
import { startTestSite, type TestSite } from '@dev/site/testing';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { shareApp } from './share-app';

const yesterday = tsToLocalDateStr(addDays(new Date(), -1).getTime());

let site: TestSite;
let home: SignedInHome;
shareApp(
  async () => {
    site = await startTestSite();
    home = await createSignedInHome(site, {
      documents: ([account]) => [
        { _id: 'settings', type: 'settings' as const, timeAssistantEnabled: true },
        // Earlier versions kept activity in the database.
        ...developer(new RecordedDay(yesterday, account?.uuid)).events.map((event) => ({
          ...event,
          _id: event.id,
          type: 'rawEvent',
        })),
      ],
    });
  },
  async () => {
    await home?.remove();
    await site?.stop();
  },
);

/** The pages of the Time Assistant ask the same of the same bridge. */
async function openPage(): Promise<{ page: Page; end: () => Promise<unknown> }> {
  const { app } = await home.launch();
  await app.pressShortcut('CommandOrControl+Alt+S');
  return { page: await app.waitForWindow('index'), end: () => app.quit() };
}

const readDay = (page: Page): Promise<DayTimeline> =>
  page.evaluate(({ date, account }) => window.desktop.getDayTimeline(date, account), {
    date: yesterday,
    account: home.accounts[0].uuid,
  });

it('turns a recorded day into suggestions, whose edits are there after a restart', async () => {
  const account = home.accounts[0].uuid;
  const first = await openPage();
  const { suggestedLogs } = await readDay(first.page);
  expect(suggestedLogs.length).toBeGreaterThan(4);
  const [hidden, chosen] = suggestedLogs.map(({ id }) => id);
  await first.page.evaluate(
    async ({ date, account, hidden = '', chosen = '' }) => {
      await window.desktop.discardSuggestion(hidden, date, account);
      await window.desktop.updateSuggestion(chosen, date, account, { projectId: 7 });
    },
    { date: yesterday, account, hidden, chosen },
  );
  await first.end();

  const { page } = await openPage();
  const stored = (await readDay(page)).suggestedLogs;
  expect(stored.slice(0, 2)).toMatchObject([
    { id: hidden, status: 'discarded' },
    { id: chosen, status: 'accepted', projectId: 7 },
  ]);

  const morning = new Date(`${yesterday}T10:00`).getTime();
  const activity = await page.evaluate(
    ({ account, morning }) =>
      window.desktop.timeAssistantGetRangeActivity(account, morning, morning + 600_000),
    { account, morning },
  );
  expect(activity).toMatchObject({ available: true, sessions: [{ appName: 'zoom.us' }] });
  const toReview = await page.evaluate((uuid) => window.desktop.getDaysToReview(uuid), account);
  expect(toReview).toMatchObject([{ date: yesterday, count: suggestedLogs.length - 1 }]);
});
