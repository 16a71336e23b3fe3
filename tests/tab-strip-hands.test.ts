import { launchDesktop, type Desktop } from '@dev/desktop/driver';
import { writeSavedTabs } from '@dev/profile/saved-tabs';
import { createSignedInHome, type SignedInHome } from '@dev/profile/signed-in-home';
import { ACME, startTestSite, type TestSite } from '@dev/site/testing';
import type { Locator, Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it } from 'vitest';

const PRIYA = 'priya.raman@acme.example';
const SIGN_IN_PAGE = 'https://www.lumivane.example/launchpad/login';

let site: TestSite;
let app: Desktop;
let strip: Page;

beforeAll(async () => {
  site = await startTestSite();
});
afterAll(() => site.stop());
afterEach(() => app.kill());

const names = (): Promise<string[]> => strip.getByRole('tab').allInnerTexts();
const untilTabs = (expected: string[]): Promise<void> => expect.poll(names).toEqual(expected);
const tab = (name: string): Locator => strip.getByRole('tab', { name });
const activeTab = (): Promise<string> =>
  strip.locator('[role=tab][aria-selected=true]').innerText();

describe('with tabs', () => {
  let home: SignedInHome;

  beforeEach(async () => {
    home = await createSignedInHome(site);
    const tabs = ['one', 'two', 'three', 'four'].map((id) => ({
      id,
      url: `https://${ACME}/app/time?${id}`,
    }));
    writeSavedTabs(home.folder, home.accounts[0], { tabs });
    ({ app, strip } = await home.launch());
    const { id = 0 } = (await app.window('tab-window')) ?? {};
    await app.controls.gestureWindow(id, 'unmaximize');
    await app.controls.resizeWindow(id, 1000, 640);
    await expect.poll(others).toEqual(['one', 'two', 'three', 'four']);
    await expect.poll(activeTab).toMatch(/Acme Studio|Home/);
  });
  afterEach(() => home.remove());

  /** Where a tab is, in whole pixels of the window. */
  async function placeOf(name: string): Promise<{ left: number; width: number; y: number }> {
    const box = await tab(name).boundingBox();
    if (!box) throw new Error(`The tab "${name}" is not shown`);
    const { x, y, width, height } = box;
    return { left: Math.round(x), width: Math.round(width), y: Math.round(y + height / 2) };
  }

  async function drag(name: string, x: number): Promise<void> {
    const { left, y } = await placeOf(name);
    await strip.mouse.move(left + 40, y);
    await strip.mouse.down();
    await strip.mouse.move(left + 50, y, { steps: 2 });
    await strip.mouse.move(x, y, { steps: 4 });
    await strip.mouse.up();
  }

  const others = async () => (await names()).slice(1);

  it('puts a dragged tab where it is let go, also beyond the ends of the row', async () => {
    const three = await placeOf('three');
    await drag('one', three.left + three.width / 2);
    await expect.poll(others).toEqual(['two', 'three', 'one', 'four']);
    const { left, width } = await placeOf('four');
    await drag('two', left + width + 30);
    await expect.poll(others).toEqual(['three', 'one', 'four', 'two']);
    await drag('two', 100);
    await expect.poll(others).toEqual(['two', 'three', 'one', 'four']);
    expect(await activeTab()).not.toBe('two');
  });

  it('leaves the keyboard to the page when something of the strip was used by pointer', async () => {
    const { id = 0 } = (await app.window('tab-window')) ?? {};
    const dragTo = async (x: number, y: number): Promise<void> => {
      const start = await placeOf('one');
      const press = { x: start.left + 40, y: start.y, button: 'left', clickCount: 1 } as const;
      const release = { ...press, x, y };
      const moves = [0.2, 0.6, 1].map((part) => ({
        type: 'mouseMove' as const,
        x: press.x + part * (x - press.x),
        y: press.y + part * (y - press.y),
      }));
      const inputs = [
        { ...press, type: 'mouseDown' as const },
        ...moves,
        { ...release, type: 'mouseUp' as const },
      ];
      for (const input of inputs) await app.controls.input(id, input);
    };
    const keyboardReturns = async (): Promise<void> => {
      await expect.poll(() => app.keyboardPage()).toMatch(/^https:/);
    };

    await app.click('tab-window', strip.getByRole('button', { name: 'Maximize' }));
    await strip.getByRole('button', { name: 'Restore' }).waitFor();
    await keyboardReturns();
    await dragTo((await placeOf('three')).left + 40, (await placeOf('three')).y);
    await expect.poll(others).toEqual(['two', 'three', 'one', 'four']);
    await keyboardReturns();
  });

  it('keeps the widths while the pointer closes tabs, and settles them when it leaves', async () => {
    const { left, width, y } = await placeOf('two');
    // A middle click also pastes on some systems, which opens a link in a tab.
    await app.clipboard.set(`https://${ACME}/app/projects`);
    await strip.mouse.click(left + 40, y, { button: 'middle' });
    await expect.poll(others).toEqual(['one', 'three', 'four']);
    await expect.poll(() => placeOf('three')).toEqual({ left, width, y });
    await strip.mouse.move(left + 40, 300);
    await expect.poll(async () => (await placeOf('three')).width).toBeGreaterThan(width);
    expect(await others()).toEqual(['one', 'three', 'four']);
  });

  it('can be used by the keyboard alone', async () => {
    const press = async (...keys: string[]): Promise<void> => {
      for (const key of keys) await strip.keyboard.press(key);
    };
    const focusedTab = () =>
      strip.evaluate(() => document.activeElement?.closest<HTMLElement>('[role=tab]')?.innerText);

    await tab('one').focus();
    await press('ArrowRight', 'F2');
    await strip.keyboard.type('My plan');
    await press('Enter');
    await expect.poll(focusedTab).toBe('My plan');
    expect(await others()).toEqual(['one', 'My plan', 'three', 'four']);

    await press('Delete');
    await expect.poll(focusedTab).toBe('three');
    await press('End', 'Enter');
    // Pages that load now give their tabs titles of their own.
    await expect.poll(activeTab).toMatch(/four|Time/);
    await press('Delete');
    await expect.poll(focusedTab).toMatch(/three|Time/);
    expect(await others()).toHaveLength(2);
  });
});

it('goes from the first run to the home tab of a signed-in account', async () => {
  app = await launchDesktop({ site: site.site.endpoint });
  strip = await app.waitForWindow('tab-window');
  const card = strip.getByRole('checkbox', { name: 'Document Editor' });
  await card.click();
  expect(await card.getAttribute('aria-checked')).toBe('false');
  await card.click();
  await strip.getByRole('button', { name: 'Connect your account' }).click();

  const signIn = await app.waitForWindow(SIGN_IN_PAGE);
  await signIn.fill('[name=email]', PRIYA);
  await signIn.fill('[name=password]', 'any');
  await signIn.locator('form button').first().click();

  await app.waitForWindow(`https://${ACME}/`);
  await untilTabs(['Home']);
  expect(await strip.getByRole('button', { name: 'Connect your account' }).count()).toBe(0);
});
