// The keyboard in the tabbed window: what is typed goes where its user means it to, also while tabs
// and pages are still on their way.
import { launchDesktop, type Desktop } from '@dev/desktop/driver';
import { writeSavedTabs } from '@dev/profile/saved-tabs';
import { createSignedInHome, type SignedInHome } from '@dev/profile/signed-in-home';
import { ACME, startTestSite, type TestSite } from '@dev/site/testing';
import { afterAll, afterEach, beforeAll, beforeEach, expect, it } from 'vitest';

const PEOPLE = `https://${ACME}/app/people`;

let site: TestSite;
let home: SignedInHome;
let app: Desktop;

beforeAll(async () => {
  site = await startTestSite();
});
afterAll(() => site.stop());

beforeEach(async () => {
  home = await createSignedInHome(site);
  writeSavedTabs(home.folder, home.accounts[0], { tabs: [{ id: 'people', url: PEOPLE }] });
  app = await launchDesktop(home.options);
});
afterEach(async () => {
  await site.control.clearFaults();
  await app.kill();
  await home.remove();
});

async function press(...keys: string[]): Promise<void> {
  for (const key of keys) await app.press('tab-window', key);
}

const untilKeyboardIn = (name: string): Promise<unknown> =>
  app.waitFor(`the keyboard in ${name}`, async () => (await app.keyboardPage()) === name);

async function untilTyped(text: string): Promise<void> {
  const palette = await app.waitForWindow('command-palette');
  await expect.poll(() => palette.getByRole('combobox').inputValue()).toBe(text);
}

it('does what was asked of it before its tabs were there', async () => {
  await press('Control+T', 'Control+Shift+K', 's', 'e', 't');
  await untilTyped('set');
  const strip = await app.waitForWindow('tab-window');
  expect(await strip.getByRole('tab').count()).toBe(3);
});

it('lets the palette have the keyboard while the page below arrives', async () => {
  await app.waitForWindow(`https://${ACME}/`);
  const arrival = await site.control.fault({ path: '/app/people', fault: { instead: 'hold' } });
  await press('Control+2');
  await site.control.waitForRequests({ path: '/app/people' });
  await press('Control+Shift+K', 's', 'e');
  await untilTyped('se');
  await arrival.remove();
  await app.waitForWindow(PEOPLE);
  const tab = (await app.waitForWindow('tab-window')).getByRole('tab', { selected: true });
  await expect.poll(() => tab.innerText()).toBe('People');
  await press('t');
  await untilTyped('set');
});

it('goes from the page to the tabs and back, and stays there when one is closed', async () => {
  await app.waitForWindow(`https://${ACME}/`);
  await press('Control+2');
  await untilKeyboardIn(PEOPLE);
  await press('F6');
  await untilKeyboardIn('tab-window');
  await press('Shift+F10');
  await untilKeyboardIn('tab-menu');
  await press('Escape');
  await untilKeyboardIn('tab-window');

  await press('Delete');
  const strip = await app.waitForWindow('tab-window');
  await expect.poll(() => strip.getByRole('tab').count()).toBe(1);
  await app.waitForWindow(`https://${ACME}/`);
  expect(await app.keyboardPage()).toBe('tab-window');
  await press('Enter');
  await untilKeyboardIn(`https://${ACME}/`);
});
