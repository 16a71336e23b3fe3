import type { PageBridge } from '@common/bridge/page-bridge';
import { DEFAULT_SHORTCUTS } from '@common/settings/shortcuts';
import type { Desktop } from '@dev/desktop/driver';
import { createSignedInHome, type SignedInHome } from '@dev/profile/signed-in-home';
import { ACME, startTestSite, type TestSite } from '@dev/site/testing';
import { readZip } from '@main/support/report/zip';
import { readFile } from 'node:fs/promises';
import path from 'node:path';
import { expect, it } from 'vitest';
import { openPlainPage } from './plain-page';
import { answerPrompt } from './prompts';
import { shareApp } from './share-app';

/** In the pages, where the functions given to `evaluate` run. */
declare const window: { desktop: PageBridge };

const TIMER = 'Zebra merger with Quux';

let site: TestSite;
let home: SignedInHome;
let app: Desktop;

/** Everything is logged. */
shareApp(
  async () => {
    site = await startTestSite();
    home = await createSignedInHome(site, {
      installations: 2,
      documents: (accounts) => [
        {
          _id: 'settings',
          type: 'settings',
          logLevels: ['DEBUG', 'INFO', 'WARN', 'ERROR'],
          timeAssistantEnabled: true,
        },
        ...accounts.map(({ uuid }, index) => ({
          _id: `${index + 100}`,
          type: 'timer' as const,
          uuid,
          name: TIMER,
          time: 60,
        })),
      ],
    });
    ({ app } = await home.launch());
  },
  async () => {
    await home?.remove();
    await site?.stop();
  },
);

it('saves what happened, and nothing of people, their accounts and their work', async () => {
  await app.foreground.show({ application: 'Word', title: 'Dismissal of Bob' });
  await app.waitFor('the app to look', async () => (await app.foreground.read()).isSeen);
  const plain = await openPlainPage(app);
  const url = `https://${ACME}/nothing.json?access_token=OpenSesame&email=bob@quux.example`;
  const [{ uuid: accountUuid }] = home.accounts;
  const headers = { authorization: 'Bearer OpenSesame' };
  await plain.evaluate((request) => window.desktop.apiRequest(request), {
    accountUuid,
    url,
    headers,
  });
  await app.pressShortcut(DEFAULT_SHORTCUTS.SHOW_TIMER_WINDOW);
  const timer = await app.waitForWindow('index');
  // Above the list stands a name too: of whatever is selected by then.
  await timer.getByRole('row').filter({ hasText: TIMER }).getByText(TIMER).click();
  await timer.keyboard.press('Space');
  const logs = await app.waitFor('the timer in the log', async () => {
    const records = await plain.evaluate(() => window.desktop.logRead());
    return records.some(({ message }) => message.includes(TIMER)) && records;
  });
  expect(logs.length).toBeGreaterThan(50);

  await plain.evaluate(() => window.desktop.openReportProblem());
  const report = await app.waitForWindow('report-problem-window');
  await report.getByText('README.txt').waitFor();
  await report.getByLabel(/What happened/).fill('Mail bob@quux.example, password: OpenSesame');
  const file = path.join(home.folder, 'report.zip');
  await app.dialogs.answerNext({ kind: 'save', filePath: file });
  await report.getByRole('button', { name: 'Save report…' }).click();
  await report.getByText('Saved report.zip').waitFor();

  const files = readZip(await readFile(file));
  expect([...files.keys()].map((name) => path.dirname(name))).toContain('logs');
  expect(files.get('what-happened.txt')?.toString()).toContain('Mail [email]');
  const { installation, user } = home.accounts[0].account;
  const secrets = ['OpenSesame', 'Zebra', 'Quux', 'Dismissal', home.folder, ACME];
  for (const secret of [...secrets, installation.name, user.email, user.lastName]) {
    const tellTales = [...files].filter(([, text]) => text.includes(secret));
    expect(
      tellTales.map(([name]) => name),
      `what tells "${secret}"`,
    ).toEqual([]);
  }
});

it('asks before a quit takes what was written', async () => {
  const plain = await openPlainPage(app);
  await plain.evaluate(() => window.desktop.closeReportProblem());
  await app.waitFor('its end', async () => !(await app.window('report-problem-window')));
  await plain.evaluate(() => window.desktop.openReportProblem());
  const report = await app.waitForWindow('report-problem-window');
  await report.getByLabel(/What happened/).fill('It hung');
  await app.press('tab-window', 'Control+q');
  await answerPrompt(app, 'Quit without saving?', 'Cancel');
  expect(await report.getByLabel(/What happened/).inputValue()).toBe('It hung');
});
