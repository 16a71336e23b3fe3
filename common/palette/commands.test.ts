import { describe, expect, it } from 'vitest';
import type { AccountMenuEntry } from '../accounts/records';
import type { PaletteTabs } from '../bridge/tab-strip';
import { buildPaletteCommands, paletteItemToRun, type PaletteContext } from './commands';

const account = (uuid: string, name: string): AccountMenuEntry => ({
  uuid,
  name,
  url: '',
  userName: '',
  email: `${uuid}@studio.example`,
  avatar: null,
  color: null,
});

const tab = (id: string, more: Partial<PaletteTabs['tabs'][number]> = {}) => ({
  id,
  title: `Page ${id}`,
  customTitle: null,
  accountUuid: 'a',
  type: null,
  pinned: false,
  isHomeTab: false,
  ...more,
});

const build = (more: Partial<PaletteContext> = {}) =>
  buildPaletteCommands({
    capabilities: { tabs: true, timerWindow: true, timeAssistant: true },
    isMac: false,
    timerVisible: false,
    selectedTimer: { name: 'Review' },
    startTarget: { ok: true, accountUuid: 'a', kind: 'task', taskId: '1' },
    hasActiveTab: true,
    zoomLevel: 0,
    tabs: [tab('1'), tab('2')],
    activeTabId: '1',
    canReopenClosedTab: true,
    currentAccountUuid: 'a',
    accounts: [account('a', 'Studio'), account('b', 'Agency')],
    updatesManaged: false,
    shortcuts: { quickLogTime: 'CommandOrControl+Alt+L' },
    timeAssistantPause: { running: true, paused: false, untilText: '' },
    ...more,
  });

const find = (items: ReturnType<typeof build>, id: string) => items.find((item) => item.id === id);

/** Why an item can't run; undefined when it can. */
const reason = (more: Partial<PaletteContext>, id: string) => {
  const item = find(build(more), id);
  expect(item, id).toBeDefined();
  expect(item?.disabled === true).toBe(item?.reason !== undefined);
  return item?.reason;
};

it('lists everything once, group by group', () => {
  const items = build();
  const groups = items.map(({ group }) => group);
  expect(groups.filter((group, index) => group !== groups[index - 1])).toEqual([
    'Timer',
    'Tools',
    'Tabs',
    'Switch to tab',
    'View',
    'Accounts',
    'App',
  ]);
  expect(new Set(items.map(({ id }) => id)).size).toBe(items.length);
  expect(find(items, 'quick-log-time')).toEqual({
    id: 'quick-log-time',
    command: 'quick-log-time',
    label: 'Quick log time',
    group: 'Timer',
    icon: 'quick-log-time',
    keywords: 'timelog',
    shortcut: 'Ctrl+Alt+L',
  });
});

it('offers without tabs and Timer what is left', () => {
  const capabilities = { tabs: false, timerWindow: false, timeAssistant: true };
  expect(build({ capabilities }).map(({ id }) => id)).toEqual([
    'time-summary',
    'quick-log-time',
    'notepad',
    'quick-add-task',
    'manage-accounts',
    'settings',
    'check-for-updates',
    'send-feedback',
    'report-problem',
    'help',
    'quit',
  ]);
});

it.each<[string, Partial<PaletteContext>, string | undefined]>([
  ['start-timer-for-tab', {}, undefined],
  [
    'start-timer-for-tab',
    { startTarget: { ok: false, reason: 'other-account', accountUuid: 'b', kind: 'project' } },
    'Switch to Agency to start a timer on this project',
  ],
  ['log-time', { selectedTimer: null }, 'Select a timer in the Timer first'],
  ['next-tab', { tabs: [tab('1')] }, 'No other tab'],
  ['close-tab', { activeTabId: null }, 'No tab is open'],
  ['new-tab', { currentAccountUuid: null }, 'Connect your account first'],
  ['time-assistant', { currentAccountUuid: null }, 'Connect your account first'],
  ['find', { hasActiveTab: false }, 'This tab has no page open yet'],
  ['zoom-to:100', {}, 'Current zoom'],
  ['zoom-to:110', {}, undefined],
  ['switch-account:a', {}, 'Current account'],
  ['switch-account:b', {}, undefined],
  ['switch-tab:1', {}, 'Studio · Current tab'],
])('says why "%s" cannot run', (id, context, expected) => {
  expect(reason(context, id)).toBe(expected);
});

describe('the open tabs', () => {
  it('are found by name, account and the title under a name of their own', () => {
    const tabs = [
      tab('1', { customTitle: ' Plan ', pinned: true, accountUuid: 'b' }),
      tab('2', { title: '', type: 'external' }),
    ];
    const items = build({ tabs, activeTabId: null });
    expect(find(items, 'switch-tab:1')).toMatchObject({
      arg: '1',
      label: 'Plan',
      icon: 'pin',
      detail: 'Agency',
      keywords: 'tab pinned pin Agency Page 1',
    });
    expect(find(items, 'switch-tab:2')).toMatchObject({ label: 'Untitled tab', keywords: 'tab' });
    expect(find(items, 'switch-tab:2')).not.toHaveProperty('detail');
  });

  it('have keys for the first eight and the last', () => {
    const tabs = Array.from({ length: 12 }, (_, index) => tab(`${index + 1}`));
    const items = build({ tabs }).filter(({ command }) => command === 'switch-tab');
    expect(items.map(({ shortcut }) => shortcut)).toEqual([
      ...[1, 2, 3, 4, 5, 6, 7, 8].map((number) => `Ctrl+${number}`),
      undefined,
      undefined,
      undefined,
      'Ctrl+9',
    ]);
  });
});

it('offers to pause the Time Assistant, or to go on', () => {
  const rows = (timeAssistantPause: PaletteContext['timeAssistantPause']) =>
    build({ timeAssistantPause })
      .filter(({ command }) => /^(pause|resume)-/.test(command))
      .map(({ id, arg, label, detail, disabled }) => [id, arg, label, detail ?? disabled]);

  expect(rows({ running: true, paused: false, untilText: '' })).toEqual(
    expect.arrayContaining([
      ['pause-time-assistant:15', '15', 'Pause Time Assistant for 15 minutes', undefined],
      [
        'pause-time-assistant:until-resumed',
        undefined,
        'Pause Time Assistant until I resume',
        undefined,
      ],
    ]),
  );
  expect(rows({ running: true, paused: true, untilText: 'until 14:30' })).toEqual([
    ['resume-time-assistant', undefined, 'Resume Time Assistant', 'Paused until 14:30'],
  ]);
  expect(rows({ running: false, paused: false, untilText: '' })).toEqual([
    ['pause-time-assistant', undefined, 'Pause Time Assistant', true],
  ]);
});

it('runs only what is on the list and enabled', () => {
  const items = build();
  expect(paletteItemToRun(items, 'settings')?.command).toBe('settings');
  expect(paletteItemToRun(items, 'zoom-to:100')).toBeNull();
  expect(paletteItemToRun(items, 'format-disk')).toBeNull();
  expect(paletteItemToRun(items, undefined)).toBeNull();
});
