import { afterEach, describe, expect, it, vi } from 'vitest';
import { runControl } from '../../controls';
import { globalShortcut, Notification, powerMonitor, safeStorage, screen } from './index';

describe('global shortcuts', () => {
  afterEach(() => globalShortcut.unregisterAll());

  it('belong to one holder, however they are written', async () => {
    await runControl('shortcuts.holdByOther', [['Control+Alt+N']]);
    const callback = vi.fn();
    expect(globalShortcut.register('CommandOrControl+Alt+N', callback)).toBe(false);
    expect(globalShortcut.register('CommandOrControl+Alt+T', callback)).toBe(true);
    expect(globalShortcut.register('Alt+Ctrl+T', callback)).toBe(false);
    expect(await runControl('shortcuts.press', ['Ctrl+Alt+T'])).toBe(true);
    expect(callback).toHaveBeenCalledOnce();
  });

  it.each(['', 'Ctrl+', 'Ctrl++', 'Ctrl+Nonsense'])('refuse %j as no accelerator', (text) => {
    expect(() => globalShortcut.register(text, vi.fn())).toThrow(TypeError);
  });
});

describe('displays', () => {
  const left = { id: 1, bounds: { x: 0, y: 0, width: 1000, height: 800 } };
  const right = { id: 2, bounds: { x: 1000, y: 0, width: 1000, height: 800 } };

  it('match by the larger share, then by distance, and tell what was unplugged', async () => {
    const removed = vi.fn<(event: unknown, display: Electron.Display) => void>();
    screen.on('display-removed', removed);
    await runControl('screen.setDisplays', [[left, right]]);
    const match = (x: number, y = 0): number =>
      screen.getDisplayMatching({ x, y, width: 400, height: 300 }).id;
    expect([match(700), match(900), match(2500), match(-900)]).toEqual([1, 2, 2, 1]);
    await runControl('screen.setDisplays', [[left]]);
    expect(removed.mock.calls.map(([, display]) => display.id)).toEqual([2]);
    screen.off('display-removed', removed);
  });
});

describe('notifications', () => {
  it('close once, after the click that they answer', async () => {
    const events: string[] = [];
    const notification = new Notification({ id: 'one', title: 'Timer' });
    notification.on('click', () => events.push('click')).on('close', () => events.push('close'));
    notification.show();
    await runControl('notifications.click', ['one']);
    notification.close();
    expect(events).toEqual(['click', 'close']);
    await expect(runControl('notifications.click', ['one'])).rejects.toThrow('No notification');
  });
});

describe('power', () => {
  it('raises only what this system reports', async () => {
    const suspended = vi.fn();
    powerMonitor.once('suspend', suspended);
    await runControl('power.raise', ['suspend']);
    expect(suspended).toHaveBeenCalledOnce();
    await expect(runControl('power.raise', ['on-battery'])).rejects.toThrow('never reports');
  });

  it('tells idle from active at the asked threshold', async () => {
    await runControl('power.setIdleSeconds', [60]);
    expect([59, 60, 61].map((limit) => powerMonitor.getSystemIdleState(limit))).toEqual([
      'idle',
      'idle',
      'active',
    ]);
    await runControl('power.setIdleSeconds', [null]);
  });
});

describe('safe storage', () => {
  it("reads its own texts, and not with another computer's key", async () => {
    const encrypted = await safeStorage.encryptStringAsync('token ü');
    expect(encrypted.includes('token')).toBe(false);
    expect((await safeStorage.decryptStringAsync(encrypted)).result).toBe('token ü');
    await runControl('storage.setKeyring', ['other computer']);
    await expect(safeStorage.decryptStringAsync(encrypted)).rejects.toThrow();
    await runControl('storage.setKeyring', ['available']);
  });
});
