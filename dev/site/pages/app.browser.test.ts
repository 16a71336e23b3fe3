import { openBrowser } from '../../browser';
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest';
import { MAIN_EMAIL } from '../seed/people';
import { ACME, startTestSite, type TestSite } from '../testing';

const ROOT = `https://${ACME}`;

let test: TestSite;
let browser: Browser;
let page: Page;

beforeAll(async () => {
  test = await startTestSite();
  browser = await openBrowser(test.site.browserSwitches);
});
afterAll(async () => {
  await browser?.close();
  await test.stop();
});
beforeEach(async () => {
  await test.control.reset();
  const { session } = await test.control.signIn(ACME, MAIN_EMAIL);
  await page?.context().close();
  page = await (await browser.newContext()).newPage();
  await page.context().addCookies([{ name: 'lv-auth', value: session.token, url: ROOT }]);
});

function site() {
  const found = test.world.installationAt(ACME);
  if (!found) throw new Error(`No site at ${ACME}`);
  return found;
}

it('moves between pages in place, with address and title', async () => {
  await page.goto(`${ROOT}/`);
  expect(await page.title()).toBe('Home - Acme Studio');
  await page.evaluate('window.isSamePage = true');
  await page.getByRole('link', { name: 'Everyday Work' }).first().click();
  await page.getByRole('link', { name: 'Tasks', exact: true }).click();
  await page.getByRole('link', { name: 'Plan the week' }).click();
  await page.waitForURL(/\/app\/tasks\/\d+$/);
  expect(await page.title()).toBe('Plan the week - Tasks - Everyday Work - Acme Studio');
  await page.goBack();
  await page.waitForURL(/\/tasks$/);
  await page.getByRole('heading', { name: 'General tasks' }).waitFor();
  expect(await page.evaluate('window.isSamePage')).toBe(true);
});

it('follows a timer that is paused and started elsewhere', async () => {
  await page.goto(`${ROOT}/`);
  const running = page
    .getByRole('banner')
    .getByRole('link', { name: 'Prepare the client workshop' });
  await running.waitFor();
  const { world } = test;
  const timers = site().timers.where(({ userId }) => userId === 101);
  const first = timers.find((timer) => timer.running);
  const next = timers.find(({ description }) => description === 'Calls without a task');
  if (!first || !next) throw new Error('The timers are missing');
  world.timers.pause(site(), first);
  await running.waitFor({ state: 'detached' });
  world.timers.resume(site(), next);
  await page.getByRole('banner').getByText('Calls without a task').waitFor();
  // The keyboard doesn't move on into the search field, where the page would wait for what is typed.
  await page.getByRole('button', { name: 'Pause timer' }).click();
  await page.getByRole('banner').getByText('Calls without a task').waitFor({ state: 'detached' });
  world.timers.resume(site(), first);
  await running.waitFor();
});

it('hears of a timer that was paused while it loaded', async () => {
  const script = await test.control.fault({
    path: '/app/assets/site.js',
    fault: { instead: 'hold' },
  });
  await page.goto(`${ROOT}/`, { waitUntil: 'commit' });
  const running = page
    .getByRole('banner')
    .getByRole('link', { name: 'Prepare the client workshop' });
  await running.waitFor();
  const timer = site().timers.find(({ userId, running: isRunning }) => userId === 101 && isRunning);
  if (timer) test.world.timers.pause(site(), timer);
  await script.remove();
  await running.waitFor({ state: 'detached' });
});

it('changes the site: a task, its timer, its time and a file', async () => {
  const task = site().tasks.find(({ name }) => name === 'Answer the auditor');
  await page.goto(`${ROOT}/#/tasks/${task?.id}`);
  await page.getByRole('button', { name: 'Start timer' }).click();
  await page.getByRole('button', { name: 'Pause', exact: true }).waitFor();
  const timer = site().timers.find(({ taskId }) => taskId === task?.id);
  expect(timer?.running).toBe(true);

  await page.getByText('Log time by hand').click();
  // What happens elsewhere shows, and closes nothing.
  if (timer) test.world.timers.pause(site(), timer);
  await page.getByRole('button', { name: 'Resume', exact: true }).waitFor();
  await page.getByLabel('Minutes').fill('45');
  await page.getByRole('button', { name: 'Log time' }).click();
  await page.getByText('45m logged').waitFor();

  await page.getByLabel('Comment').fill('Not sent yet');
  const file = { name: 'Answer.txt', mimeType: 'text/plain', buffer: Buffer.from('Dear auditor') };
  await page.locator('input[type=file]').setInputFiles(file);
  await page.getByRole('link', { name: 'Answer.txt' }).waitFor();
  expect(site().files.find(({ name }) => name === 'Answer.txt')?.versions[0]?.size).toBe(12);

  await page.getByRole('button', { name: 'Complete Answer the auditor' }).click();
  await page.getByRole('button', { name: 'Reopen Answer the auditor' }).waitFor();
  expect(task?.status).toBe('completed');
  expect(await page.getByLabel('Comment').inputValue()).toBe('Not sent yet');
});

it('changes and deletes logged time, and says why it can’t be logged', async () => {
  const approved = site().approvals.find(({ status }) => status === 'approved')?.date ?? '';
  await page.goto(`${ROOT}/app/time`);
  await page.getByLabel('Date').fill(approved);
  await page.getByRole('button', { name: 'Log time' }).click();
  await page.getByText('The time of this day has been approved.').waitFor();

  const log = site().timeLogs.find(({ description }) => description === 'Morning planning');
  await page.getByRole('link', { name: 'Edit 30m on Plan the week' }).first().click();
  // The page before has such fields, too.
  await page.getByRole('button', { name: 'Save' }).waitFor();
  await page.getByLabel('Minutes').fill('50');
  await page.getByLabel('Start').fill('07:40');
  await page.getByRole('button', { name: 'Save' }).click();
  await page.getByText('Saved').waitFor();
  expect(log).toMatchObject({ minutes: 50, hasStartTime: true, description: 'Morning planning' });

  await page.getByRole('link', { name: 'Edit 50m on Plan the week' }).click();
  await page.getByRole('button', { name: 'Delete time entry' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).press('Enter');
  await page.getByText('Deleted').waitFor();
  expect(log?.deletedAt).toBeDefined();
});

it('lets tasks be dragged out, and hands files to the desktop app locked', async () => {
  const task = site().tasks.find(({ name }) => name === 'Plan the week');
  await page.goto(`${ROOT}/app/tasks/${task?.id}`);
  const dragged = await page.locator('h1').evaluate((heading) => {
    const dataTransfer = new DataTransfer();
    heading.dispatchEvent(new DragEvent('dragstart', { bubbles: true, dataTransfer }));
    return Object.fromEntries(dataTransfer.types.map((type) => [type, dataTransfer.getData(type)]));
  });
  const address = `${ROOT}/app/tasks/${task?.id}`;
  expect(dragged).toEqual({
    'lumivane/task': JSON.stringify({ id: task?.id }),
    'text/uri-list': address,
    'text/plain': address,
    'text/html': `<a href="${address}">Plan the week</a>`,
  });

  await page.goto(`${ROOT}/app/projects/${task?.projectId}/files`);
  const file = site().files.find(({ name }) => name === 'Workshop agenda.md');
  const answer = page.waitForResponse(/documentEditor\/\d+\/getToken\.json/);
  await page.getByRole('listitem').filter({ hasText: file?.name }).getByRole('button').click();
  expect((await answer).status()).toBe(200);
  expect(file?.lockedById).toBe(site().people.find(({ email }) => email === MAIN_EMAIL)?.id);
});

it('goes on from the sign-in form once the person has signed in in another tab', async () => {
  await test.control.endSessions();
  const other = await page.context().newPage();
  await other.goto(`${ROOT}/app/people`);
  await page.goto(`${ROOT}/app/time`);
  await page.getByLabel('Email address').fill(MAIN_EMAIL);
  await page.getByLabel('Password').fill('any');
  await page.getByRole('button', { name: 'Sign in' }).click();
  await page.waitForURL(`${ROOT}/app/time`);
  expect(other.url()).toContain('/launchpad/login');
  // Headless tabs are never hidden.
  await other.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
  await other.waitForURL(`${ROOT}/app/people`);
});
