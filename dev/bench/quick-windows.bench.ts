import { runToExit } from '@dev/desktop/driver';
import { createSignedInHome } from '@dev/profile/signed-in-home';
import { startTestSite, type TestSite } from '@dev/site/testing';
import { median, type Figure } from './figures';
import { buildMeasuringApp } from './measuring-app';

/** What has the focus takes keys, but is only seen with the next picture. */
const NOTE_WHEN_READY = `addEventListener(
  'focusin',
  () => requestAnimationFrame(() => setTimeout(() => performance.mark('ready for typing'))),
  { once: true },
);`;

/** Each opening waits for the next spare window. */
const LIMIT_MS = 120_000;

type Times = Record<'empty' | 'withoutSpare' | 'logTime' | 'addTask', number[]>;

async function measure(
  site: TestSite,
  appFolder: string,
  quickAddTaskType: 'personal' | 'project',
  args: string[],
): Promise<Times> {
  const settings = { _id: 'settings', type: 'settings' as const, quickAddTaskType };
  const home = await createSignedInHome(site, { documents: () => [settings] });
  try {
    const { log } = await runToExit({ ...home.options, appFolder, args }, LIMIT_MS);
    const times = /times:(.*)/.exec(log)?.[1];
    if (!times) throw new Error(`The app measured nothing\n${log}`);
    return JSON.parse(times) as Times;
  } finally {
    await home.remove();
  }
}

/** How soon a shortcut shows a window that can be typed in, against an empty window with a field. */
export default async function measureQuickWindows(): Promise<Figure[]> {
  const appFolder = await buildMeasuringApp('quick-windows-app', { pageScript: NOTE_WHEN_READY });
  const site = await startTestSite();
  try {
    const personal = await measure(site, appFolder, 'personal', ['logTime', 'addTask']);
    const project = await measure(site, appFolder, 'project', ['addTask']);
    const empty = median([...personal.empty, ...project.empty]);
    const windows = {
      'Quick log time': personal.logTime,
      'Quick add task': personal.addTask,
      'Quick add task for a project': project.addTask,
    };
    return [
      { name: 'an empty window is ready for typing', value: empty, unit: 'ms' },
      {
        name: 'one that opens before the next spare window is there',
        value: median([...personal.withoutSpare, ...project.withoutSpare]),
        unit: 'ms',
      },
      ...Object.entries(windows).flatMap(([title, times]) => [
        { name: `${title} is ready for typing`, value: median(times), unit: 'ms' },
        {
          name: `${title} against an empty window`,
          value: median(times) / empty,
          unit: 'times',
          limit: 1.5,
        },
      ]),
    ];
  } finally {
    await site.stop();
  }
}
