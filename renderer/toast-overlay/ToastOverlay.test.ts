import type { ToastRow } from '@common/tabs/records';
import { createTestBridge } from '@shared/testing/bridge';
import { mount } from '@vue/test-utils';
import { nextTick } from 'vue';
import { afterEach, expect, it, vi } from 'vitest';
import ToastOverlay from './ToastOverlay.vue';

const toast = (id: number, more: Partial<ToastRow> = {}): ToastRow => ({
  id,
  message: `Toast ${id}`,
  variant: 'info',
  actionLabel: null,
  ...more,
});

function openPage() {
  const bridge = createTestBridge();
  const page = mount(ToastOverlay);
  const show = async (...toasts: ToastRow[]) => {
    bridge.emit('toast-overlay-update', { toasts, theme: 'dark' });
    await nextTick();
  };
  return { ...bridge, page, show, card: (index: number) => page.findAll('[data-variant]')[index] };
}

afterEach(() => vi.unstubAllGlobals());

it('says that it is ready once it listens, and follows the theme', async () => {
  const { page, sent, emit, show } = openPage();
  expect(sent).toEqual([{ channel: 'toast-overlay-ready', args: [] }]);

  await show(toast(1));
  const { classList } = document.documentElement;
  expect(classList.contains('dark')).toBe(true);
  emit('toast-overlay-theme-changed', { theme: 'light' });
  expect(classList.contains('dark')).toBe(false);
  expect(page.text()).toBe('Toast 1');

  page.unmount();
  emit('toast-overlay-theme-changed', { theme: 'dark' });
  expect(classList.contains('dark')).toBe(false);
});

it('changes a toast in its place, and reports its buttons without acting on them', async () => {
  const { sent, show, card } = openPage();
  await show(toast(1, { actionLabel: 'Open' }), toast(2));
  const element = card(0)?.element;
  await show(toast(1, { actionLabel: 'Undo', message: 'Closed' }), toast(2));
  expect(card(0)?.element).toBe(element);
  expect(card(0)?.text()).toBe('ClosedUndo');

  sent.length = 0;
  await card(0)?.get('.pill').trigger('click');
  await card(1)?.get('[aria-label="Dismiss notification"]').trigger('click');
  expect(sent).toEqual([
    { channel: 'toast-overlay-action', args: [{ id: 1 }] },
    { channel: 'toast-overlay-dismiss', args: [{ id: 2 }] },
  ]);
  expect(card(0)?.text()).toBe('ClosedUndo');
});

it('draws a variant that it does not know as information', async () => {
  const { show, card } = openPage();
  await show(toast(1, { variant: 'notice' as ToastRow['variant'] }));
  expect(card(0)?.attributes('data-variant')).toBe('notice');
  expect(card(0)?.classes()).toContain('info');
  expect(card(0)?.findAll('button')).toHaveLength(1);
});

it('shows nothing after a message without a payload', async () => {
  const { page, emit, show } = openPage();
  await show(toast(1));
  // What a broken sender leaves of the message.
  (emit as (channel: string) => void)('toast-overlay-update');
  await nextTick();
  expect(page.text()).toBe('');
});
