import { expect, it, vi } from 'vitest';
import { unloadedPlaceholder } from '../state';
import { addTestTab, createTestParts } from '../testing';

const site = 'https://acme.lumivane.example/';

it('keeps only site tabs other than Home in all accounts', () => {
  const parts = createTestParts();
  const { registry, state } = parts;
  addTestTab(parts, 'site');
  addTestTab(parts, 'assistant', { type: 'time-assistant' });
  addTestTab(parts, 'home-of-today');
  state.homeTabIds.add('home-of-today');
  const pending = { url: site, accountUuid: 'a', epoch: 0, spared: false };
  state.pendingTabCreations.set('outside', { ...pending, type: 'external' });

  const ids = ['site', 'assistant', 'home', 'home-of-today', 'outside'];
  expect(ids.filter((id) => registry.setTabPinned(id, true))).toEqual(['site']);
  expect([...state.pinnedTabIds]).toEqual(['site']);
  expect(registry.setTabPinned('unknown', false)).toBe(true);
  expect(registry.setTabPinned('site', false)).toBe(true);
  expect(registry.isTabPinned('site')).toBe(false);
});

it('returns a kept tab to its owner with the address that it shows now', () => {
  const returnTabToOwner = vi.fn();
  const parts = createTestParts({ context: { tabStateManager: { returnTabToOwner } } });
  const { registry, state } = parts;
  addTestTab(parts, 'open', { url: `${site}now`, accountUuid: 'owner' });
  const placeholder = unloadedPlaceholder({ url: `${site}kept`, accountUuid: 'owner' });
  state.browserViews.set('unloaded', placeholder);
  const fields = { title: 'Plan', projectColor: null, customTitle: null, accountUuid: 'stale' };
  for (const id of ['open', 'unloaded', 'gone']) {
    registry.returnTabToAccount({ id, url: `${site}old`, ...fields });
  }
  expect(returnTabToOwner.mock.calls).toMatchObject([
    [{ id: 'open', url: `${site}now`, accountUuid: 'owner' }],
    [{ id: 'unloaded', url: `${site}kept`, accountUuid: 'owner' }],
    [{ id: 'gone', url: `${site}old`, accountUuid: 'stale' }],
  ]);
  expect(state.browserViews.size).toBe(0);
});

it('closes spared tabs that the new account does not list, created or not', () => {
  const closeTab = vi.fn();
  const parts = createTestParts({ fakes: { closing: { closeTab } } });
  addTestTab(parts, 'own');
  addTestTab(parts, 'listed', { spared: true });
  addTestTab(parts, 'unlisted', { spared: true });
  const pending = { url: site, type: null, accountUuid: 'a', epoch: 1, spared: true };
  parts.state.pendingTabCreations.set('waiting', pending);
  parts.registry.closeSparedTabsExcept(new Set(['listed']));
  expect(closeTab.mock.calls).toEqual([['unlisted'], ['waiting']]);
});
