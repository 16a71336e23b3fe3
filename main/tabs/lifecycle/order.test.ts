import { log } from '@main/shared/logger';
import { describe, expect, it, vi } from 'vitest';
import type { TabWindowParts } from '../parts';
import { openTestWindow } from './testing';

vi.mock('@main/shared/logger', () => ({ log: vi.fn(), loggableUrl: (url: string) => url }));

const URL = 'https://acme.lumivane.example/app/tasks/1';

const pageIds = (parts: TabWindowParts): string[] => parts.liveViews().map(([tabId]) => tabId);

describe('creating and switching', () => {
  it('happens in the order of the requests, whatever a page takes', async () => {
    const { parts, beforePage } = openTestWindow();
    beforePage.mockImplementationOnce(() => new Promise((resolve) => setTimeout(resolve, 20)));
    void parts.creation.createTab('slow', URL);
    void parts.activation.switchTab('slow');
    void parts.creation.createTab('quick', URL);
    await parts.activation.switchTab('quick');
    expect(pageIds(parts)).toEqual(['slow', 'quick']);
    expect(parts.state.activeTabId).toBe('quick');
    expect(parts.getLiveView('slow')).toMatchObject({ inactive: true });
  });

  it('goes on after a tab that could not be made', async () => {
    const { parts, beforePage } = openTestWindow();
    beforePage.mockRejectedValueOnce(new Error('no page'));
    void parts.creation.createTab('broken', URL);
    await parts.creation.createTab('next', URL);
    expect(pageIds(parts)).toEqual(['next']);
    expect(parts.state.pendingTabCreations.size).toBe(0);
    const failure = { error: 'Error: no page' };
    expect(log).toHaveBeenCalledWith('ERROR', 'TabWindowManager', expect.any(String), failure);
  });

  it.each<[name: string, change: (parts: TabWindowParts) => void]>([
    ['closed', (parts) => parts.closing.closeTab('late')],
    ['dropped with its account', (parts) => parts.accountChanges.destroyAllBrowserViews()],
    ['asked for anew', (parts) => void parts.creation.createTab('late', URL)],
  ])('leaves no page behind of a tab that was %s meanwhile', async (_name, change) => {
    const { parts, beforePage } = openTestWindow();
    const made = vi.spyOn(parts.tabViews, 'createTabBrowserView');
    beforePage.mockImplementationOnce(async () => change(parts));
    await parts.creation.createTab('late', URL);
    const first = await made.mock.results[0]?.value;
    await vi.waitFor(() => expect(first.page.isDestroyed()).toBe(true));
  });

  it('takes no request of an earlier account', async () => {
    const { parts } = openTestWindow();
    parts.accountChanges.destroyAllBrowserViews();
    await parts.creation.createTab('old', URL, { accountEpoch: 0 });
    await parts.creation.createTab('new', URL, { accountEpoch: 1 });
    await parts.creation.createTab('own', URL);
    expect(pageIds(parts)).toEqual(['new', 'own']);
  });

  it('lays no tab over the first-run screen', async () => {
    const { parts } = openTestWindow();
    parts.state.accountUuid = null;
    await parts.creation.createTab('assistant', URL, { type: 'time-assistant' });
    expect(pageIds(parts)).toEqual([]);
  });
});

describe('a restored tab', () => {
  it('gets its page when it is first shown, under the cover of the strip', async () => {
    const { parts, beforePage, told } = openTestWindow();
    await parts.creation.createTab('tab', URL, { lazy: true, title: 'Saved' });
    expect(beforePage).not.toHaveBeenCalled();
    await parts.activation.switchTab('tab');
    expect(parts.activeView).toMatchObject({ resurrecting: true, accountUuid: 'acme' });

    parts.activeView?.page.emit('did-stop-loading');
    expect(parts.activeView).toMatchObject({ resurrecting: false });
    expect(parts.activeView?.view.getBounds().x).toBe(0);
    const covers = told().filter(([channel]) => channel.startsWith('tab-reloading'));
    expect(covers.map(([channel]) => channel)).toEqual([
      'tab-reloading-start',
      'tab-reloading-end',
    ]);
  });

  it('is shown after 8 seconds although it still loads', async () => {
    vi.useFakeTimers();
    try {
      const { parts } = openTestWindow();
      await parts.creation.createTab('tab', URL, { lazy: true });
      await parts.activation.switchTab('tab');
      vi.advanceTimersByTime(7999);
      expect(parts.activeView?.resurrecting).toBe(true);
      vi.advanceTimersByTime(1);
      expect(parts.activeView?.view.getBounds().x).toBe(0);
    } finally {
      vi.useRealTimers();
    }
  });

  it('can be tried again when its page could not be made; the shown tab stays', async () => {
    const { parts, beforePage } = openTestWindow();
    await parts.creation.createTab('shown', URL);
    await parts.activation.switchTab('shown');
    await parts.creation.createTab('tab', URL, { lazy: true });
    beforePage.mockRejectedValueOnce(new Error('no page'));
    await parts.activation.switchTab('tab');
    expect(parts.state.activeTabId).toBe('shown');
    await parts.activation.switchTab('tab');
    expect(parts.state.activeTabId).toBe('tab');
  });
});
