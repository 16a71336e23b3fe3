import type { TabMenuItem } from '@common/tabs/records';
import { createTestBridge } from '@shared/testing/bridge';
import { mount } from '@vue/test-utils';
import { nextTick } from 'vue';
import { afterEach, expect, it, vi } from 'vitest';
import MenuOverlay from './MenuOverlay.vue';

afterEach(() => vi.unstubAllGlobals());

const items: TabMenuItem[] = [
  { id: 'copy-link', label: 'Copy link', icon: 'copy-link', disabled: true },
  { id: 'find', label: 'Find in page', icon: 'find', shortcut: 'Ctrl+F' },
  { id: 'zoom', label: 'Zoom', icon: 'zoom', kind: 'zoom', zoomPercent: 110 },
  { id: 'quit', label: 'Quit', icon: 'quit', separatorBefore: true },
];

async function openMenu() {
  const bridge = createTestBridge();
  const page = mount(MenuOverlay, { attachTo: document.body });
  bridge.emit('tab-menu-open', {
    theme: 'light',
    source: 'options',
    tabId: null,
    anchor: { x: 0, y: 0, align: 'right' },
    items,
  });
  await nextTick();
  bridge.sent.length = 0;
  const press = async (...keys: string[]) => {
    for (const key of keys) {
      document.body.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
      await nextTick();
    }
  };
  const heard = () =>
    bridge.sent.splice(0).map(({ channel, args }) => {
      const { command } = (args[0] ?? {}) as { command?: string };
      return command ?? channel;
    });
  return { ...bridge, page, press, heard };
}

it('is worked by the keyboard alone', async () => {
  const { press, heard } = await openMenu();
  await press('Enter', 'ArrowDown', 'Enter');
  await press('ArrowDown', 'ArrowRight', 'ArrowLeft', 'Enter');
  await press('ArrowDown', ' ', 'Home', 'Enter', 'End', 'ArrowDown', 'Enter', 'Escape');
  expect(heard()).toEqual([
    'find',
    'zoom-in',
    'zoom-out',
    'zoom-reset',
    'quit',
    'find',
    'find',
    'tab-menu-close',
  ]);
});

it('stays open for the zoom and shows the new one', async () => {
  const { page, emit, heard } = await openMenu();
  const [, , zoomRow] = page.findAll('[role="menuitem"]');
  await page.get('[aria-label="Zoom in"]').trigger('click');
  await zoomRow?.trigger('click');
  await page.get('[aria-disabled]').trigger('click');
  expect(heard()).toEqual(['zoom-in']);
  emit('tab-menu-update', { zoomPercent: 125 });
  await nextTick();
  expect(zoomRow?.text()).toContain('125%');
});

it('closes by a press beside it, and empties itself when it is told to', async () => {
  const { page, emit, heard } = await openMenu();
  await page.get('[role="menu"]').trigger('mousedown');
  await page.trigger('mousedown');
  expect(heard()).toEqual(['tab-menu-close']);
  emit('tab-menu-clear', { token: 1 });
  await nextTick();
  expect(page.find('[role="menu"]').exists()).toBe(false);
  await vi.waitFor(() => expect(heard()).toEqual(['tab-menu-cleared']));
});
