import { expect, it, vi } from 'vitest';
import { createTestParts } from '../testing';
import { addSiteTab, writeLine } from './testing';

function openWindow() {
  const parts = createTestParts();
  parts.state.accountUuid = 'acme';
  const { unreadBadge } = parts;
  const shown = vi.fn<(count: number) => void>();
  unreadBadge.onBadgeCountChanged = shown;
  const [own, kept] = ['acme', 'beta'].map((accountUuid) => {
    const tab = addSiteTab(parts, accountUuid, accountUuid);
    unreadBadge.watch(tab);
    tab.page.emit('did-finish-load');
    return (count: string) => writeLine(tab, `__LV_BADGE_COUNT__:${count}`);
  });
  const counts = (): number[] => shown.mock.calls.splice(0).map(([count]) => count);
  return { parts, unreadBadge, counts, own, kept };
}

it('shows the chosen count of the current account', () => {
  const { unreadBadge, counts, own, kept } = openWindow();
  own?.('inbox:7');
  own?.('inbox:7');
  own?.('notifications:2');
  kept?.('inbox:5');
  expect(counts()).toEqual([7]);
  unreadBadge.setBadgeSource('notifications');
  unreadBadge.setBadgeSource('none');
  expect(counts()).toEqual([2, 0]);
  own?.('notifications:3');
  expect(counts()).toEqual([]);
});

it('knows the counts of kept tabs when their account becomes the current one', () => {
  const { unreadBadge, counts, own, kept } = openWindow();
  own?.('inbox:7');
  kept?.('inbox:5');
  unreadBadge.badgeAccountChanged('acme', 'beta');
  unreadBadge.badgeAccountChanged('beta', 'gamma');
  unreadBadge.badgeAccountChanged('gamma', 'acme');
  unreadBadge.badgeAccountChanged('acme', null);
  expect(counts()).toEqual([7, 5, 0, 7, 0]);
});

it('goes on counting for a page whose account gets a new id', () => {
  const { parts, counts, own } = openWindow();
  const tab = parts.getLiveView('acme');
  if (tab) tab.accountUuid = parts.state.accountUuid = 'acme-2';
  own?.('inbox:3');
  expect(counts()).toEqual([3]);
});
