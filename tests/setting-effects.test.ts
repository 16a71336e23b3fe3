import type { PageBridge } from '@common/bridge/page-bridge';
import { addDays } from '@common/time/days';
import { tsToLocalDateStr } from '@common/time/local-day';
import type { RawEvent } from '@common/time-assistant/records/capture';
import type { Desktop } from '@dev/desktop/driver';
import * as people from '@dev/profile/activity/people';
import { RecordedDay, shown } from '@dev/profile/activity/recorded-day';
import { openTimeAssistant } from '@dev/profile/recorded-day-scene';
import { createSignedInHome, type SignedInHome } from '@dev/profile/signed-in-home';
import { ACME, startTestSite, type TestSite } from '@dev/site/testing';
import type { Task } from '@dev/site/world/records';
import { existsSync, readFileSync } from 'node:fs';
import { mkdir, mkdtemp, readdir, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import {
  SETTINGS_FIELDS,
  type SettingsField,
} from '../renderer/settings-window/saving/settings-values';
import { installApp } from './installed-app';
import { shareApp } from './share-app';

/** In the pages, where the functions given to `evaluate` run. */
declare const window: { desktop: PageBridge };

const DEVELOPER = `https://${ACME}/app/developer`;
const LONG_NAME = 'The agenda, the minutes and the list of everybody who comes to '.repeat(4);

let site: TestSite;
let home: SignedInHome;
let folder: string;
let tasks: Task[];
let app: Desktop;
let strip: Page;
let timer: Page;
let assistant: Page;
let settings: Page;

const dayBefore = (days: number): string => tsToLocalDateStr(addDays(new Date(), -days).getTime());

/** Everything that a setting can show in is open, as on somebody's busy screen. */
shareApp(
  async () => {
    site = await startTestSite();
    folder = await mkdtemp(path.join(tmpdir(), 'effects-'));
    tasks = await site.control.records(ACME, 'tasks');
    const work = shown('Word', 'Offer');
    home = await createSignedInHome(site, {
      documents: ([account]) => [
        { _id: 'settings', type: 'settings' as const, timeAssistantEnabled: true },
        ...['Kept', 'Completed', 'Deleted', 'Full', LONG_NAME].map((name, index) => ({
          _id: `${index}`,
          type: 'timer',
          uuid: account?.uuid,
          name,
          time: ['Kept', 'Full'].includes(name) ? 960 : 0,
          taskId: tasks[index]?.id,
        })),
        ...[
          people.developer(new RecordedDay(dayBefore(1), account?.uuid)),
          new RecordedDay(dayBefore(10), account?.uuid).at('10:00').use(work, 30),
        ]
          .flatMap(({ events }) => events)
          .map((event) => ({ ...event, _id: event.id, type: 'rawEvent' })),
      ],
    });
    // Windows, where most of it shows.
    const installed = installApp(folder);
    ({ app, strip } = await home.launch({ platform: 'win32', ...installed }));
    await app.power.setIdleSeconds(0);
    await app.waitForPage(`https://${ACME}/`);
    assistant = await openTimeAssistant(app, strip);
    await openSettings();
  },
  async () => {
    await home?.remove();
    await site?.stop();
    await rm(folder, { recursive: true, force: true });
  },
);

async function openSettings(): Promise<void> {
  await app.pressShortcut('CommandOrControl+Alt+S');
  timer = await app.waitForWindow('index');
  await timer.evaluate(() => window.desktop.openSettingsWindow(null));
  settings = await app.waitForWindow('settings-window');
}

const gone = { state: 'detached' } as const;
const goTo = (tab: string) => settings.getByRole('tab', { name: tab, exact: true }).click();

/**
 * Changes a setting, and waits until the app has followed. The other pages hear of it last, and the
 * Timer's own question for the new settings is answered before the one that is asked here.
 */
async function change(act: () => Promise<unknown>): Promise<void> {
  const news = await timer.evaluateHandle(() => ({
    heard: new Promise<void>((resolve) => {
      window.desktop.onSettingsUpdated(() => {
        void window.desktop.dbGetSettings().then(() => resolve());
      });
    }),
  }));
  await act();
  await news.evaluate(({ heard }) => heard);
}

async function turn(tab: string, label: string, on: boolean): Promise<void> {
  await goTo(tab);
  const control = settings
    .getByRole('switch', { name: label, exact: true })
    .or(settings.getByRole('checkbox', { name: label, exact: true }))
    .or(settings.getByRole('radio', { name: label, exact: true }));
  if ((await control.isChecked()) !== on) await change(() => control.setChecked(on));
}

async function enter(tab: string, label: string, text: string): Promise<void> {
  await goTo(tab);
  const field = settings.getByLabel(label, { exact: true });
  if ((await field.inputValue()) !== text) await change(() => field.fill(text));
}

const row = (name: string) => timer.locator('.timer-row', { hasText: name });
const notices = async (title: string) =>
  (await app.notifications.read()).filter((notice) => notice.title === title);

/** Ten minutes without a hand on the computer, the last moment of them asleep. */
async function beAway(): Promise<void> {
  await app.power.setIdleSeconds(600);
  await app.power.raise('suspend');
  await app.power.setIdleSeconds(0);
  await app.power.raise('resume');
}

/** What was recorded so many days ago. */
const dayFile = (days: number): string =>
  path.join(home.folder, '.config/LumivaneTimer/raw-events', `${dayBefore(days)}.db`);

/** The windows that were written down today, as "app: title". */
const recorded = (): string[] =>
  readFileSync(dayFile(0), 'utf8')
    .split('\n')
    .filter((line) => line.includes('_change"'))
    .map((line) => JSON.parse(line) as RawEvent)
    .map(({ appName, windowTitle }) => `${appName}: ${windowTitle}`);

/** Brings a window to the front, until the recorder has looked. */
async function work(application: string, title: string): Promise<void> {
  await app.foreground.show({ application, title });
  await app.waitFor('the recorder to look', async () => (await app.foreground.read()).isSeen);
}

/** In hours, as the Timer shows it last of all. */
async function weeklyTarget(): Promise<number> {
  const text = await timer.locator('#timerTotals').innerText();
  const [, hours, minutes = 0] = /.*\bof (\d+)h(?: (\d+)m)?/s.exec(text) ?? [];
  return Number(hours) + Number(minutes) / 60;
}

type Row = [place: string, fields: SettingsField[], see: () => Promise<void>];

const ROWS: Row[] = [
  [
    "the Timer's totals",
    ['showTotal', 'showTimerTotals', 'dailyTargetHours', 'workingHours'],
    async () => {
      await turn('Timer', 'Show total time', false);
      await timer.locator('#totalTime').waitFor(gone);
      await turn('Timer', 'Show daily and weekly totals', false);
      await timer.locator('#timerTotals').waitFor(gone);
      await turn('Timer', 'Show daily and weekly totals', true);
      const before = await weeklyTarget();
      await enter('Time tracking', 'Daily target', '6');
      // Time off this week takes its own hours away.
      await expect.poll(weeklyTarget).toBeLessThan(before);
      const fiveDays = await weeklyTarget();
      await settings.getByRole('button', { name: 'Saturday' }).click();
      await expect.poll(weeklyTarget).toBe(fiveDays + 6);
    },
  ],
  [
    'the top of the Timer',
    ['blinkTimer', 'scrollTimerNames', 'stayOnTop'],
    async () => {
      await row(LONG_NAME).click();
      await timer.locator('header .has-overflow').waitFor();
      await timer.locator('.blink-overlay').waitFor();
      await turn('Timer', "Scroll timer names that don't fit", false);
      await timer.locator('header .has-overflow').waitFor(gone);
      await turn('Timer', 'Blink inactive timer', false);
      await timer.locator('.blink-overlay').waitFor(gone);
      await turn('Timer', 'Keep the Timer on top of other windows', true);
      // It covers no window in which somebody works.
      await app.controls.focusOtherApp();
      await expect.poll(async () => (await app.window('index'))?.alwaysOnTop).toBe(true);
      expect(await app.menus.read('tray')).toContainEqual(
        expect.objectContaining({ label: 'Keep Timer on Top', checked: true }),
      );
    },
  ],
  [
    'the question after an absence',
    ['pauseOnIdle', 'idleTime', 'notifyIdle'],
    async () => {
      await turn('Timer', 'Ask what to do with idle time', true);
      await enter('Timer', 'Ask after', '5');
      await turn('Notifications', "You're back from being away and the Timer is hidden", false);
      await app.menus.choose('tray', ['Hide Timer']);
      await beAway();
      await timer.getByRole('radio', { name: /^Keep/ }).waitFor({ state: 'attached' });
      expect(await notices('You were away for 10m')).toEqual([]);
      await turn('Notifications', "You're back from being away and the Timer is hidden", true);
      await beAway();
      await expect.poll(() => notices('You were away for 10m')).toHaveLength(1);
      await app.menus.choose('tray', ['Show Timer']);
      await timer.getByRole('button', { name: 'Apply' }).click();
    },
  ],
  [
    'the timers of tasks that ended',
    ['removeCompleted', 'removeDeleted', 'onlyRemoveEmpty', 'notifyDelete'],
    async () => {
      const person = await site.signedIn();
      const taskOf = (index: number) => tasks[index]?.id ?? 0;
      await turn('Timer', 'Remove timers for completed tasks', true);
      await person.put(`/tasks/${taskOf(1)}/complete.json`);
      await row('Completed').waitFor(gone);
      await expect.poll(() => notices('Timer deleted')).toHaveLength(1);
      await turn('Notifications', 'A timer is removed automatically', false);
      await turn('Timer', 'Remove timers for deleted tasks', true);
      await person.delete(`/tasks/${taskOf(2)}.json`);
      await row('Deleted').waitFor(gone);
      await turn('Timer', 'Only remove timers with no time on them', false);
      await person.put(`/tasks/${taskOf(3)}/complete.json`);
      await row('Full').waitFor(gone);
      expect(await notices('Timer deleted')).toHaveLength(1);
    },
  ],
  [
    'the forms that log time',
    ['resetTimer', 'markComplete', 'roundTimeToNearest', 'starredOnly', 'aiFeaturesEnabled'],
    async () => {
      await turn('Time tracking', 'Keep timers after logging (reset to zero)', true);
      await turn('Time tracking', 'Tick "Mark task complete" in Log time by default', true);
      await turn('Time tracking', '15 minutes', true);
      await row('Kept').click();
      await timer.getByRole('button', { name: 'Log time' }).last().click();
      const form = await app.waitForWindow('log-time-window');
      await form.getByRole('checkbox', { name: /^Reset timer/, checked: true }).waitFor();
      await form.getByRole('checkbox', { name: 'Mark task as complete', checked: true }).waitFor();
      const duration = form.getByRole('spinbutton', { name: 'Duration' });
      await expect.poll(() => duration.getAttribute('aria-valuetext')).toContain('30 minutes');
      const writingHelp = form.getByRole('button', { name: 'AI writing help' });
      await writingHelp.waitFor();
      await turn('General', 'AI features', false);
      await writingHelp.waitFor(gone);
      await turn('Time tracking', 'Show starred projects only', true);
      await app.pressShortcut('CommandOrControl+Alt+L');
      const quick = await app.waitForWindow('quick-log-time-window');
      await quick.getByLabel('Project *').click();
      await quick.getByRole('option').first().waitFor();
      const person = home.accounts[0].account.user.id;
      const projects = await site.control.records(ACME, 'projects');
      const isStarred = (option: string): boolean =>
        projects.some(
          ({ name, starredBy }) => option.startsWith(name) && starredBy.includes(Number(person)),
        );
      const options = await quick.getByRole('option').allInnerTexts();
      expect(options).not.toEqual([]);
      expect(options.filter((option) => !isStarred(option))).toEqual([]);
    },
  ],
  [
    'the notices of the Timer',
    ['reminders', 'notifyStart', 'notifyLong', 'volume', 'allowNotifications'],
    async () => {
      // All pages get the clock, and one that is only just opening would fail it.
      await (await app.waitForPage('spare-window')).waitForLoadState();
      await timer.clock.install();
      await timer.reload();
      await timer.getByRole('button', { name: 'Pause timer' }).first().click();
      await enter('Time tracking', 'From', '00:00');
      await enter('Time tracking', 'to', '23:59');
      for (const day of ['Saturday', 'Sunday']) {
        const button = settings.getByRole('button', { name: day });
        if ((await button.getAttribute('aria-pressed')) === 'false')
          await change(() => button.click());
      }
      await goTo('Notifications');
      await change(() => settings.getByLabel('Remind me after').selectOption('15 minutes'));
      await change(() => settings.getByLabel('Notification volume').press('Home'));
      const remindLater = () => timer.clock.fastForward('20:00');
      const reminders = () => notices('Start a timer');
      await remindLater();
      await expect.poll(reminders).toMatchObject([{ silent: true }]);
      expect((await reminders())[0]?.body).toContain('15+ minutes');
      await turn('Notifications', 'Timer notifications', false);
      await remindLater();
      await turn('Notifications', 'Timer notifications', true);
      const remind = 'Remind me to start a timer when none is running';
      await turn('Notifications', remind, false);
      await remindLater();
      await turn('Notifications', remind, true);
      await expect.poll(reminders).toHaveLength(2);

      await row('Kept').getByRole('button', { name: 'Start timer' }).click();
      await row('Kept').getByRole('button', { name: 'Pause timer' }).waitFor();
      await timer.clock.fastForward('08:00:00');
      await timer.clock.fastForward('01:00');
      await expect.poll(() => notices('Long-running timer')).toHaveLength(1);
      // The other pages go by this clock, too, and would take the evening for tomorrow.
      await timer.clock.setSystemTime(new Date());
    },
  ],
  [
    'the shortcuts',
    [
      'quickLogTimeShortcut',
      'quickLogTimeShortcutEnabled',
      'quickAddTaskShortcut',
      'quickAddTaskShortcutEnabled',
      'notepadShortcut',
      'notepadShortcutEnabled',
      'showTimerWindowShortcut',
      'showTimerWindowShortcutEnabled',
    ],
    async () => {
      const claimed = () => app.shortcuts.read();
      const names = ['Quick log time', 'Quick add task', 'Notepad', 'Show timer window'];
      for (const [index, name] of names.entries()) {
        await turn('Shortcuts', name, false);
        expect(await claimed()).toHaveLength(3);
        await turn('Shortcuts', name, true);
        await settings.getByRole('button', { name: `${name} shortcut:` }).click();
        await change(() => settings.keyboard.press(`Control+Alt+Digit${index}`));
        expect(await claimed()).toContain(`CommandOrControl+Alt+${index}`);
      }
      await app.pressShortcut('CommandOrControl+Alt+2');
      await app.waitForWindow('notepad-window');
    },
  ],
  [
    'the tabs',
    [
      'tabNameOrder',
      'externalLinkTarget',
      'askWhereToSaveDownloads',
      'enableDevTools',
      'dockBadgeCount',
    ],
    async () => {
      await strip.getByRole('button', { name: 'New tab' }).click();
      const tab = await app.waitForPage(`https://${ACME}/`);
      await tab.goto(`https://${ACME}/app/projects/1001/tasks`);
      await strip.getByText('Harbour & Finch Website - Tasks').waitFor();
      await goTo('General');
      await settings.getByLabel('Tab names').click();
      await change(() => settings.getByRole('option', { name: 'Page first' }).click());
      await strip.getByText('Tasks - Harbour & Finch Website').waitFor();

      await tab.goto(DEVELOPER);
      await turn('Browser', 'Ask where to save each download', true);
      const target = path.join(folder, 'chosen.pdf');
      await app.dialogs.answerNext({ kind: 'save', filePath: target });
      await app.click(DEVELOPER, tab.getByText('Report', { exact: true }));
      await expect.poll(() => existsSync(target)).toBe(true);
      await turn('Data & troubleshooting', 'Show "Inspect" when you right-click a page', true);
      await app.click(DEVELOPER, tab.getByRole('heading', { name: 'Developer' }), 'right');
      const lastInMenu = async () => (await app.menus.read('context'))?.at(-1)?.label;
      await expect.poll(lastInMenu).toBe('Inspect');
      await app.menus.dismiss();

      await turn('Browser', 'A new tab in the app', true);
      await app.click(DEVELOPER, tab.getByText('Another site, new window'));
      await strip.getByText('www.partner.example').waitFor();

      const badge = async () => (await app.window('tab-window'))?.overlay;
      await expect.poll(badge).toContain('unread Inbox items');
      await turn('Notifications', 'No number', true);
      await expect.poll(badge).toBe('');
    },
  ],
  [
    "the Time Assistant's page",
    ['timeAssistantGridView', 'timeAssistantMuteLoggedWorkblocks'],
    async () => {
      await goTo('Time Assistant');
      await settings.getByRole('button', { name: 'Open Time Assistant' }).click();
      await turn('Time Assistant', 'Grid view (experimental)', true);
      await assistant.getByText('Grid', { exact: true }).waitFor();
      await assistant.getByRole('button', { name: 'Previous day' }).click();
      await assistant.getByTitle('Go to today').waitFor();
      // Others are of the calendar, and have no block.
      const suggestion = assistant.locator('[data-log-id]', { hasText: 'billing' });
      await suggestion.getByRole('button', { name: 'Hide suggestion' }).click();
      const faded = assistant.locator('[data-timeline-card] .opacity-40\\!');
      await faded.first().waitFor();
      await turn('Time Assistant', "Fade workblocks once they're logged or discarded", false);
      await faded.first().waitFor(gone);
      await assistant.getByTitle('Go to today').click();
    },
  ],
  [
    'what is recorded',
    [
      'timeAssistantBlockedApps',
      'timeAssistantBlockedSites',
      'timeAssistantPrivateApps',
      'timeAssistantExcludedApps',
      'timeAssistantSkipPrivateWindows',
      'timeAssistantTrackingSchedule',
    ],
    async () => {
      const add = async (label: string, text: string): Promise<void> => {
        await goTo('Time Assistant');
        await settings.getByLabel(label, { exact: true }).fill(text);
        await change(() => settings.getByLabel(label, { exact: true }).press('Enter'));
      };
      await add('App name to block', 'Diary');
      await add('Website to block', 'clinic.example');
      await add('App to record without window titles', 'Mail');
      await add('App to ignore', 'Patience');
      await turn('Time Assistant', "Don't record private browser windows", true);
      await work('Diary', 'Unsaid');
      await work('firefox', 'At the clinic — Mozilla Firefox');
      await work('Mail', 'Unsaid');
      await work('Patience', 'Unsaid');
      await work('firefox', 'Unsaid — Mozilla Firefox Private Browsing');
      await work('Word', 'Letter');
      const today = new Date().toLocaleDateString('en', { weekday: 'long' });
      await goTo('Time tracking');
      const day = settings.getByRole('button', { name: today });
      const isWorkingDay = (await day.getAttribute('aria-pressed')) === 'true';
      if (isWorkingDay) await change(() => day.click());
      await turn('Time Assistant', 'Only record during working hours', true);
      await work('Word', 'Unsaid');
      await turn('Time Assistant', 'Only record during working hours', false);
      await work('Word', 'Report');
      await app.power.raise('suspend');
      await expect.poll(recorded).toEqual(['Mail: ', 'Word: Letter', 'Word: Report']);
      await app.power.raise('resume');
    },
  ],
  [
    'the recorded days',
    ['timeAssistantRetentionDays', 'timeAssistantIdleTimeout', 'timeAssistantEnabled'],
    async () => {
      await goTo('Time Assistant');
      expect(existsSync(dayFile(10))).toBe(true);
      await settings.getByLabel('Keep activity for').selectOption('7 days');
      await change(() => settings.getByRole('button', { name: 'Keep 7 days' }).click());
      await expect.poll(() => existsSync(dayFile(10))).toBe(false);
      expect(existsSync(dayFile(1))).toBe(true);

      await enter('Time Assistant', 'Count you as away after', '30');
      // In this order: whoever seems to rest is looked at again only half a minute later.
      await app.power.setIdleSeconds(60);
      await expect.poll(() => readFileSync(dayFile(0), 'utf8')).toContain('idle_start');
      await app.power.setIdleSeconds(0);

      await turn('Time Assistant', 'Enable Time Assistant', false);
      // Says less, beside the day, once something was in front for ten seconds.
      const turnOn = assistant.getByRole('button', { name: /^Turn on/ });
      await turnOn.waitFor();
      await turnOn.click();
      await settings
        .getByRole('switch', { name: 'Enable Time Assistant', checked: true })
        .waitFor();
    },
  ],
  [
    'the app as a whole',
    ['theme', 'startOnLaunch', 'logLevels', 'hideChangelog'],
    async () => {
      await turn('General', 'Dark', true);
      for (const page of [strip, timer, assistant]) {
        await page.locator('html.dark').waitFor({ state: 'attached' });
      }
      await turn('General', 'Start on system launch', true);
      expect((await app.controls.appState()).loginItem.openAtLogin).toBe(true);

      await turn('Data & troubleshooting', 'Debug', true);
      await turn('Data & troubleshooting', 'Info', false);
      await turn('General', 'Light', true);
      const log = await timer.evaluate(() => window.desktop.logRead());
      expect(log.slice(-2).map(({ level }) => level)).toEqual(['DEBUG', 'DEBUG']);
      const update = await app.waitForWindow('update-window');
      await update.getByText('Drop a task on the Timer window').waitFor();
      await turn('About & updates', 'Hide release notes in update prompts', true);
      await update.getByText('Drop a task on the Timer window').waitFor(gone);
    },
  ],
  [
    'the document editor',
    [
      'documentEditorFolder',
      'documentEditorMarkDownloads',
      'documentEditorNotifications',
      'documentEditorUploadDelay',
      'documentEditorUploadMode',
      'documentEditorKeepCopies',
    ],
    async () => {
      const chosen = path.join(folder, 'edited');
      await mkdir(chosen, { recursive: true });
      await goTo('Document Editor');
      await app.dialogs.answerNext({ kind: 'open', filePaths: [chosen] });
      await change(() => settings.getByRole('button', { name: 'Change…' }).click());
      await turn('Document Editor', 'Mark downloaded files as from the internet', true);
      const [file] = await site.control.records(ACME, 'files');
      if (!file) throw new Error('The site has no file');
      const address = `https://${ACME}/app/files/${file.id}`;
      await strip.getByRole('button', { name: 'New tab' }).click();
      const tab = await app.waitForPage(`https://${ACME}/`);
      await tab.goto(address);
      // Slow enough for the panel to tell of it.
      const download = { path: `/files/${file.id}/versions/*/download`, times: 1 };
      await site.control.fault({ ...download, fault: { delayMs: 1000 } });
      await app.click(address, tab.getByRole('button', { name: 'Edit File' }).first());
      const { target: copy } = await app.waitFor('the file to open in its app', async () =>
        (await app.shell.read()).find(({ target }) => target.startsWith(chosen)),
      );
      const written = await readdir(chosen, { recursive: true });
      expect(written.some((name) => name.endsWith(':Zone.Identifier'))).toBe(true);

      const versions = async () =>
        (await site.control.records(ACME, 'files')).find(({ id }) => id === file.id)?.versions
          .length;
      const before = (await versions()) ?? 0;
      await app.waitForWindow('upload-toast');
      await turn('Document Editor', 'Show uploads as they happen', false);
      const isTold = async () => (await app.window('upload-toast'))?.visible === true;
      await expect.poll(isTold).toBe(false);
      await writeFile(copy, 'First');
      await expect.poll(versions).toBe(before + 1);
      expect(await isTold()).toBe(false);
      await turn('Document Editor', 'Show uploads as they happen', true);
      await settings.getByLabel('Combine quick saves').click();
      await change(() => settings.getByRole('option', { name: 'Never' }).click());
      await writeFile(copy, 'Second');
      await app.waitForWindow('upload-toast');
      await expect.poll(versions).toBe(before + 2);

      await turn('Document Editor', 'Only when I click Upload', true);
      await turn('Document Editor', 'Keep a copy on this computer when I finish editing', true);
      await writeFile(copy, 'Third');
      await settings.getByRole('button', { name: 'Open Document Editor' }).click();
      const editor = await app.waitForWindow('document-editor-window');
      const entry = editor.getByRole('group', { name: path.basename(copy) });
      await entry.getByRole('button', { name: 'Upload', exact: true }).waitFor();
      await entry.getByRole('button', { name: 'Upload', exact: true }).click();
      await expect.poll(versions).toBe(before + 3);
      await entry.getByRole('button', { name: 'Done', exact: true }).click();
      await entry.waitFor(gone);
      expect(readFileSync(copy, 'utf8')).toBe('Third');
    },
  ],
];

it.each(ROWS)('shows in %s', (_place, _fields, see) => see());

it('shows the running time in the menu bar, which only macOS has', async () => {
  const macHome = await createSignedInHome(site);
  try {
    ({ app } = await macHome.launch({ platform: 'darwin' }));
    await openSettings();
    const title = async () => (await app.tray.read())[0]?.title;
    expect(await title()).toBe('');
    await turn('Timer', 'Show the running time in the menu bar', true);
    await expect.poll(title).toMatch(/\d\d:\d\d:\d\d/);
  } finally {
    await macHome.remove();
  }
});

it('leaves no setting out', () => {
  const seen = new Set<string>(['showTrayTime', ...ROWS.flatMap(([, fields]) => fields)]);
  expect(SETTINGS_FIELDS.filter((field) => !seen.has(field))).toEqual([]);
});
