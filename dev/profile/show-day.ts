import { parseArgs } from 'node:util';
import { isRecordedPerson, openRecordedDays } from './recorded-day-scene';

/*
 * Takes a picture of the Time Assistant's tab with somebody's recorded day:
 *
 *     npx tsx scripts/build.ts && npx tsx dev/profile/show-day.ts day.png --person designer --theme dark
 */
const { positionals, values } = parseArgs({
  allowPositionals: true,
  options: {
    /** Of dev/profile/activity/people.ts. */
    person: { type: 'string', default: 'developer' },
    theme: { type: 'string', default: 'light' },
    /** The tab's own, not the window's. */
    size: { type: 'string', default: '1200x756' },
    /** How many days ago. */
    ago: { type: 'string', default: '1' },
    /** The grid instead of the timeline. */
    grid: { type: 'boolean' },
  },
});

const [file = 'day.png'] = positionals;
const { person, theme, size, ago, grid } = values;
if (!isRecordedPerson(person)) throw new Error(`Nobody recorded the day of "${person}"`);

const { page, end } = await openRecordedDays({
  person,
  settings: { theme: theme === 'dark' ? 'dark' : 'light', timeAssistantGridView: true },
});
try {
  const [width, height] = size.split('x').map(Number);
  if (width && height) await page.setViewportSize({ width, height });
  for (let day = 0; day < Number(ago); day += 1) {
    await page.getByRole('button', { name: 'Previous day' }).click();
  }
  if (grid) await page.getByRole('tab', { name: 'Grid' }).click();
  await page.locator('[aria-busy="true"]').waitFor({ state: 'detached' });
  await page.screenshot({ path: file });
  console.log(file);
} finally {
  await end();
}
