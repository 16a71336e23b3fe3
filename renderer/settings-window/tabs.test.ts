import { expect, it } from 'vitest';
import { settingVisibility } from './setting-gates';
import { resolvePanelKey, visiblePanels } from './tabs';

const BOTH = { tabs: true, timerWindow: true, timeAssistant: true, documentEditor: true };
const TIMER = { timerWindow: true };
const EDITOR = { documentEditor: true };

it.each([
  [BOTH, 'log', 'data'],
  [BOTH, 'display', 'timer'],
  [EDITOR, 'display', 'general'],
  [BOTH, 'behavior', 'timeTracking'],
  [EDITOR, 'behavior', 'general'],
  [TIMER, 'browser', 'general'],
  [BOTH, 'toString', 'general'],
  [BOTH, '', 'general'],
  [BOTH, undefined, 'general'],
])('opens at a tab that exists: %o, %s', (capabilities, requested, key) => {
  expect(resolvePanelKey(requested, capabilities)).toBe(key);
});

it('offers only what the app mode allows', () => {
  expect(visiblePanels(EDITOR).map(({ label }) => label)).toEqual([
    'General',
    'Notifications',
    'Shortcuts',
    'Document Editor',
    'Accounts',
    'Data & troubleshooting',
    'About & updates',
  ]);
});

it.each([
  ['linux', false, false],
  ['win32', true, false],
  ['darwin', true, true],
] as const)('offers what %s can show', (platform, badge, trayTime) => {
  expect(settingVisibility({ ...BOTH, dockBadge: true }, platform)).toMatchObject({
    dockBadgeCount: badge,
    showTrayTime: trayTime,
  });
});
