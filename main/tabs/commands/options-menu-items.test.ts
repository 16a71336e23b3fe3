import { capabilitiesFor } from '@main/shell/app-mode/app-mode';
import { expect, it } from 'vitest';
import { buildOptionsMenuItems, type OptionsMenuInputs } from './options-menu-items';

function build(mode: string, more: Partial<OptionsMenuInputs> = {}) {
  const shortcuts = { showTimerWindow: 'CommandOrControl+Alt+S' };
  const context = { capabilities: capabilitiesFor(mode), timerVisible: true, shortcuts };
  return buildOptionsMenuItems({
    context,
    isMac: false,
    hasActiveTab: true,
    zoomPercent: 110,
    ...more,
  });
}

it('offers what the app has', () => {
  const [timer, assistant, notepad] = build('both');
  const hideTimer = { id: 'hide-timer', label: 'Hide Timer', icon: 'timer' };
  expect(timer).toEqual({ ...hideTimer, shortcut: 'Ctrl+Alt+S' });
  expect([assistant?.id, notepad?.id]).toEqual(['time-assistant', 'notepad']);
  expect(build('desktop')[0]?.id).toBe('time-assistant');
  expect(build('timer')[1]?.id).toBe('notepad');
});

it('shows the key that quits where the system has one', () => {
  expect(build('both').at(-1)?.shortcut).toBeUndefined();
  expect(build('both', { isMac: true }).at(-1)?.shortcut).toBe('⌘Q');
});

it('disables what needs a page, and begins each group with a separator', () => {
  const items = build('both', { hasActiveTab: false });
  const idsWith = (flag: 'disabled' | 'separatorBefore') =>
    items.filter((item) => item[flag]).map(({ id }) => id);
  expect(idsWith('disabled')).toEqual(['copy-link', 'find', 'zoom', 'print']);
  expect(idsWith('separatorBefore')).toEqual(['copy-link', 'manage-accounts', 'settings']);
});
