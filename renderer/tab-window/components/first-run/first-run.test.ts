import type { AppSelection, Outcome } from '@common/shell/records';
import { createTabWindowTestBridge } from '@shared/testing/bridge';
import { mount } from '@vue/test-utils';
import { expect, it } from 'vitest';
import FirstRunScreen from './FirstRunScreen.vue';
import { useFirstRun } from './useFirstRun';

const ALL: AppSelection = { lumivane: true, timer: true, documentEditor: true };
const TIMER: AppSelection = { lumivane: false, timer: true, documentEditor: false };

it.each<[string, AppSelection, string[]]>([
  [
    'only the Timer',
    TIMER,
    ['Multiple accounts', 'Timer app', 'Quick actions', 'Desktop notifications'],
  ],
  [
    'all but the Timer',
    { ...ALL, timer: false },
    [
      'Multiple accounts',
      'Time Assistant',
      'Tabbed workspace',
      'Document Editor',
      'Quick actions',
      'Desktop notifications',
    ],
  ],
])('lists what comes with %s', (_name, apps, features) => {
  const screen = mount(FirstRunScreen, { props: { apps } });
  expect(screen.findAll('li strong').map((feature) => feature.text())).toEqual(features);
});

it('lets every part be switched but the last one that is on', async () => {
  const screen = mount(FirstRunScreen, { props: { apps: TIMER } });
  const [lumivane, timer] = screen.findAll('[role=checkbox]');
  await timer?.trigger('click');
  expect(screen.emitted('update:apps')).toBeUndefined();
  await lumivane?.trigger('click');
  expect(screen.emitted('update:apps')).toEqual([[{ ...TIMER, lumivane: true }]]);
});

it.each<[string, () => Promise<Outcome>, AppSelection]>([
  ['keeps a choice that is stored', async () => ({ success: true }), TIMER],
  ['takes back one that is refused', async () => ({ success: false, error: '' }), ALL],
  ['takes back one that gets no answer', () => Promise.reject(new Error('Gone')), ALL],
])('%s', async (_name, setAppSelection, expected) => {
  createTabWindowTestBridge({ setAppSelection });
  const { apps, chooseApps } = useFirstRun();
  const chosen = chooseApps(TIMER);
  expect(apps.value).toEqual(TIMER);
  await chosen;
  expect(apps.value).toEqual(expected);
});
