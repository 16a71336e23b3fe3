import { say } from './testing';
import type { Input, WebContents } from 'electron';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createTestParts } from '../testing';
import { createOverlayView } from './overlay-view';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function openOverlay() {
  const parts = createTestParts();
  const onReady = vi.fn();
  const overlay = createOverlayView(parts, {
    name: 'tab-menu',
    clearsBeforeDetach: true,
    onReady,
    idleDestroyMs: 60_000,
  });
  overlay.attach();
  const page = overlay.page as WebContents;
  const send = vi.spyOn(page, 'send');
  return { parts, overlay, page, send, onReady };
}

it('leaves the window once its page shows nothing, or says nothing', () => {
  const { overlay, page, send } = openOverlay();
  overlay.detach();
  overlay.detach();
  expect(send.mock.calls).toEqual([['tab-menu-clear', { token: 1 }]]);
  say(overlay, 'tab-menu-cleared', { token: 1 }, {});
  expect(overlay).toMatchObject({ isOpen: false, page });
  expect(overlay.isAttached()).toBe(true);
  say(overlay, 'tab-menu-cleared', { token: 1 });
  expect(overlay.isAttached()).toBe(false);

  overlay.attach();
  overlay.detach();
  say(overlay, 'tab-menu-cleared', { token: 1 });
  expect(overlay.isAttached()).toBe(true);
  vi.advanceTimersByTime(150);
  expect(overlay.isAttached()).toBe(false);
});

it('stays when it is shown again while it was about to go', () => {
  const { overlay } = openOverlay();
  overlay.detach();
  overlay.attach();
  say(overlay, 'tab-menu-cleared', { token: 1 });
  vi.advanceTimersByTime(60_000);
  expect(overlay.isAttached()).toBe(true);
});

it('hears that its page is ready only while it is open', () => {
  const { overlay, page, onReady } = openOverlay();
  const focus = vi.spyOn(page, 'focus');
  overlay.detach();
  say(overlay, 'tab-menu-ready');
  overlay.attach();
  expect(onReady).not.toHaveBeenCalled();
  say(overlay, 'tab-menu-ready');
  vi.runOnlyPendingTimers();
  expect(onReady).toHaveBeenCalledOnce();
  expect(focus).toHaveBeenCalledOnce();
});

it('has a new page after a crash, and after a long time out of sight', () => {
  const { parts, overlay, page } = openOverlay();
  const giveBack = vi.spyOn(parts.focus, 'focusActiveTab');
  page.emit('render-process-gone', {}, { reason: 'crashed', exitCode: 1 });
  vi.runOnlyPendingTimers();
  expect(overlay.isAttached()).toBe(false);
  expect(giveBack).toHaveBeenCalledOnce();
  expect(page.isDestroyed()).toBe(true);

  overlay.attach();
  const next = overlay.page;
  expect(next).not.toBe(page);
  overlay.detach();
  vi.advanceTimersByTime(60_000);
  expect(next?.isDestroyed()).toBe(true);
});

it('has no place without a window', () => {
  const parts = createTestParts();
  parts.state.window = null;
  expect(createOverlayView(parts, { name: 'find-bar' }).attach()).toBe(false);
});

it('gives its page the keys in the order they were pressed, also while the page takes some', () => {
  const { overlay, page, send } = openOverlay();
  const press = (key: string) =>
    overlay.keepKey({ type: 'keyDown', key, control: false, alt: false, meta: false } as Input);
  press('p');
  say(overlay, 'tab-menu-ready');
  vi.advanceTimersByTime(100);
  expect(page.isFocused()).toBe(true);
  expect(press('e')).toBe(true);
  say(overlay, 'tab-menu-took-keys');
  expect(send.mock.calls).toEqual([
    ['tab-menu-typed', { keys: ['p'] }],
    ['tab-menu-typed', { keys: ['e'] }],
  ]);
  say(overlay, 'tab-menu-took-keys');
  expect(press('o')).toBe(false);
});
