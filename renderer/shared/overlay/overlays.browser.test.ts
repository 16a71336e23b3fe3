// What only a browser can tell of the overlays: sizes, places, the pointer and the focus.
import { afterAll, beforeAll, expect, it } from 'vitest';
import { DOWNLOADS_OVERLAY } from '@common/tabs/overlay-limits';
import type { DownloadRow, ToastRow } from '@common/tabs/records';
import { openOverlays, type OpenOverlays, type OverlayPage } from '@dev/gallery/open-overlays';

let overlays: OpenOverlays;

beforeAll(async () => {
  overlays = await openOverlays();
});
afterAll(() => overlays?.close());

const toast = (id: number, message = `Toast ${id}`): ToastRow => ({
  id,
  message,
  variant: 'info',
  actionLabel: null,
});

const download: DownloadRow = {
  id: 1,
  name: 'Plan.pdf',
  phase: 'downloading',
  received: 1,
  total: 2,
  rateSince: 0,
  rateBytes: 0,
  canOpen: false,
  canRetry: false,
};

const channels = async ({ sent }: OverlayPage) => (await sent()).map(({ channel }) => channel);
const lastSize = async ({ sent }: OverlayPage) => (await sent()).at(-1)?.payload;

it('tells the size that the toasts need, whatever size their view has', async () => {
  const overlay = await overlays.open('toast-overlay', { width: 200, height: 40 });
  const show = (...toasts: ToastRow[]) =>
    overlay.emit('toast-overlay-update', { toasts, theme: 'light' });

  await show(toast(1), toast(2, 'long'.repeat(70)));
  await expect.poll(() => lastSize(overlay)).toEqual({ width: 504, height: 44 + 124 + 8 + 24 });

  // The one below goes, the one above takes its place, and the view shrinks once.
  await show(toast(1));
  await overlay.page.waitForFunction(() => document.querySelectorAll('[data-variant]').length < 2);
  await expect
    .poll(overlay.sent)
    .toEqual([{ channel: 'toast-overlay-size', payload: { width: 324, height: 68 } }]);

  // The stack was empty meanwhile: nobody wants to see its last toast again.
  await show(toast(3));
  expect(await overlay.page.locator('[data-variant]').allTextContents()).toEqual(['Toast 3']);
});

it('draws downloads in the measures that the main process counts on', async () => {
  const overlay = await overlays.open('downloads-overlay', { width: 384, height: 108 });
  const rows = [download, { ...download, id: 2 }];
  await overlay.emit('downloads-overlay-update', { rows, more: 1, theme: 'light', now: 0 });
  const { GUTTER, CARD_HEIGHT, CARD_GAP, MORE_HEIGHT, DEFAULT_WIDTH } = DOWNLOADS_OVERLAY;
  const height = 2 * GUTTER + 2 * CARD_HEIGHT + CARD_GAP + MORE_HEIGHT;
  await expect.poll(() => lastSize(overlay)).toEqual({ width: DEFAULT_WIDTH, height });
});

it('reports a drag of the downloads from where it began, and no click as one', async () => {
  const overlay = await overlays.open('downloads-overlay', { width: 384, height: 108 });
  const { mouse } = overlay.page;
  const update = { rows: [download], more: 0, theme: 'light', now: 0 };
  await overlay.emit('downloads-overlay-update', update);
  await expect.poll(() => channels(overlay)).toEqual(['downloads-overlay-size']);

  const drag = async (...points: [x: number, y: number][]) => {
    const [first = [0, 0], ...others] = points;
    await mouse.move(...first);
    await mouse.down();
    for (const point of others) await mouse.move(...point);
    await mouse.up();
  };
  await drag([100, 40], [102, 42]);
  expect(await channels(overlay)).toEqual(['downloads-overlay-drag-end']);

  // Out of the view, which the main process has yet to move.
  await drag([100, 40], [110, 40], [60, -90]);
  const sent = await overlay.sent();
  expect(sent[0]?.channel).toBe('downloads-overlay-drag-start');
  expect(sent.slice(-2)).toEqual([
    { channel: 'downloads-overlay-drag-move', payload: { dx: -40, dy: -130 } },
    { channel: 'downloads-overlay-drag-end' },
  ]);

  await overlay.page.getByRole('button', { name: 'Cancel' }).click();
  expect(await channels(overlay)).toEqual(['downloads-overlay-cancel']);
});

it('leaves the focus in the find field while the bar is dragged and stepped', async () => {
  const overlay = await overlays.open('find-bar', { width: 444, height: 72 });
  const { page, emit } = overlay;
  await emit('find-bar-open', { query: 'time', theme: 'light', tabId: 'a' });
  await emit('find-in-page-result', { matches: 3, activeMatchOrdinal: 1 });
  await overlay.sent();
  await page.mouse.click(6, 6);
  await page.getByRole('button', { name: 'Next match' }).click();
  expect(await channels(overlay)).toEqual([
    'find-bar-drag-start',
    'find-bar-drag-end',
    'tab-find-in-page',
  ]);
  await page.keyboard.type('r');
  expect(await page.getByRole('textbox').inputValue()).toBe('r');
});

it('keeps the account menu inside the page, also when the window shrinks', async () => {
  const { page, emit } = await overlays.open('account-menu', { width: 600, height: 400 });
  const account = { name: 'Site', url: '', userName: '', email: '', avatar: null, color: null };
  const accounts = Array.from({ length: 9 }, (_, index) => ({ ...account, uuid: `${index}` }));
  const anchor = { x: 590, y: -8 };
  await emit('account-menu-open', { theme: 'light', accounts, currentAccountUuid: null, anchor });

  const menu = page.getByRole('menu');
  await page.waitForFunction(() => document.getAnimations().length === 0);
  expect(await menu.boundingBox()).toMatchObject({ x: 600 - 340 - 8, y: 6 });
  expect(await menu.evaluate((element) => element === document.activeElement)).toBe(true);

  await page.setViewportSize({ width: 500, height: 200 });
  await expect
    .poll(() => menu.boundingBox())
    .toMatchObject({ x: 500 - 340 - 8, y: 6, height: 200 - 16 });
  await page.keyboard.press('ArrowUp');
  expect(await page.locator('.highlighted').textContent()).toContain('Manage accounts…');
});
