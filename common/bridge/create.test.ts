import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { Transport } from './create';
import { createPageBridge, type PageBridge } from './page-bridge';
import { createTabWindowBridge } from './tab-window-bridge';

const limit = 52_428_800;

function file(name: string, size: number, content = 'x') {
  const arrayBuffer = async () => new TextEncoder().encode(content).buffer as ArrayBuffer;
  return { name, type: 'image/png', size, arrayBuffer };
}

describe('the bridge of a page', () => {
  let sent: unknown[][];
  let listeners: Map<string, Set<(payload: unknown) => void>>;
  let transport: Transport;
  let desktop: PageBridge;

  const emit = (channel: string, payload?: unknown) =>
    [...(listeners.get(channel) ?? [])].forEach((listener) => listener(payload));

  beforeEach(() => {
    sent = [];
    listeners = new Map();
    transport = {
      pathOf: ({ name }) => (name.startsWith('saved') ? `/files/${name}` : null),
      send: (...message) => void sent.push(message),
      request: async (...message) => void sent.push(message),
      listen(channel, listener) {
        const own = listeners.get(channel) ?? new Set();
        listeners.set(channel, own.add(listener));
        return () => own.delete(listener);
      },
      removeAllListeners: (channel) => listeners.delete(channel),
    };
    desktop = createPageBridge(transport, 'linux');
  });

  it('sends what the main process expects', async () => {
    desktop.setWindowSize(300, 200);
    desktop.onThemeChanged('dark');
    desktop.openSettingsWindow(7);
    desktop.openWorkloadPlanner('account-1');
    desktop.openAddAccountWindow('client');
    desktop.documentEditor.uploadToastClick(undefined);
    void desktop.timeAssistantPause({ minutes: '30' });
    void desktop.timeAssistantPause({ minutes: 30 });
    void desktop.reportProblemSave('It stopped');

    expect(sent).toEqual([
      ['window-set-size', 300, 200],
      ['settings-theme-changed', 'dark'],
      ['open-settings-window', null],
      ['open-workload-planner', { accountUuid: 'account-1' }],
      ['open-add-account-window', 'client'],
      ['document-editor:upload-toast-click', null],
      ['time-assistant-pause'],
      ['time-assistant-pause', { minutes: 30 }],
      ['report-problem-save', { note: 'It stopped' }],
    ]);
  });

  it('hands over files by path, else with their content up to the limit', async () => {
    await desktop.addDroppedAttachments([file('saved.png', 1), file('gone.png', 1)]);
    await desktop.addPastedAttachments([
      file('saved.png', limit + 1),
      file('largest.png', limit),
      file('larger.png', limit + 1),
    ]);

    expect(sent).toEqual([
      ['attachments:add-dropped', ['/files/saved.png']],
      [
        'attachments:add-pasted',
        {
          items: [
            { path: '/files/saved.png' },
            { name: 'largest.png', type: 'image/png', bytes: new TextEncoder().encode('x') },
            { name: 'larger.png', type: 'image/png', size: limit + 1 },
          ],
        },
      ],
    ]);
  });

  it('calls back with what each kind of subscription promises', () => {
    const callback = vi.fn();
    desktop.onTimerDeleted(callback);
    desktop.onWakeOrUnlock(callback);
    desktop.onMaximized(callback);
    emit('timer-deleted', '12');
    emit('timer-sync-refresh', 'resume');
    emit('window-maximized');
    expect(callback.mock.calls).toEqual([['12'], [], [{ channel: 'window-maximized' }, undefined]]);
  });

  it('keeps what a window is asked for until its page listens, and says it once', () => {
    emit('show-add-timer');
    emit('settings-show-tab', { tab: 'timer' });
    emit('settings-show-tab', { tab: 'about' });
    const callbacks = [vi.fn(), vi.fn()];
    callbacks.forEach((callback) => desktop.onSettingsShowTab(callback));
    desktop.onShowAddTimer(callbacks[1] ?? vi.fn());
    expect(callbacks.map(({ mock }) => mock.calls)).toEqual([
      [[{ tab: 'timer' }], [{ tab: 'about' }]],
      [[{ channel: 'show-add-timer' }, undefined]],
    ]);
    emit('settings-show-tab', { tab: 'data' });
    expect(callbacks[0]).toHaveBeenCalledTimes(3);
  });

  it('ends exactly the subscription that is asked to end', () => {
    const ended = vi.fn();
    const kept = vi.fn();
    const end = desktop.onSystemAway(ended);
    desktop.onSystemAway(kept);
    end();
    end();
    emit('system-away', {});
    expect(ended).not.toHaveBeenCalled();
    expect(kept).toHaveBeenCalledOnce();
  });

  it('carries raw messages on the allowed channels only', () => {
    // A page's script isn't held to the types.
    const channels = desktop.channels as unknown as Record<string, (...args: unknown[]) => unknown>;
    const listener = vi.fn();
    channels.send?.('find-bar-close');
    channels.send?.('tab-close', { tabId: '1' });
    channels.send?.('app-exit');
    channels.on?.('find-bar-open', listener);
    channels.on?.('ai-state-changed', listener);
    emit('find-bar-open', { query: 'a' });
    emit('ai-state-changed', {});
    expect(sent).toEqual([['find-bar-close']]);
    expect(listener.mock.calls).toEqual([[{ channel: 'find-bar-open' }, { query: 'a' }]]);
  });

  it('removes the listeners of named subscriptions by channel', () => {
    const callback = vi.fn();
    desktop.onSettingsUpdated(callback);
    desktop.channels.removeAllListeners('settings-updated');
    emit('settings-updated', { changedKeys: [] });
    expect(callback).not.toHaveBeenCalled();
  });

  it('lets pages tell the tabbed window nothing but its branding colour', () => {
    desktop.sendToTabWindows('restore-tabs', { tabs: [] });
    desktop.sendToTabWindows('branding-color-updated', '#123456');
    expect(sent).toEqual([
      ['send-to-tab-windows', { channel: 'branding-color-updated', data: '#123456' }],
    ]);
  });

  it('gives the tab strip its own channels and refuses other requests', async () => {
    const strip = createTabWindowBridge(transport, 'linux');
    strip.channels.send('tab-close', { tabId: '1' });
    await strip.channels.request('get-app-flags');
    const request = strip.channels.request as (channel: string) => Promise<unknown>;
    await expect(request('backup-create')).rejects.toThrow('backup-create');
    expect(sent).toEqual([['tab-close', { tabId: '1' }], ['get-app-flags']]);
  });
});
