import type { PaletteItem } from '@common/tabs/records';
import { createTestBridge } from '@shared/testing/bridge';
import { mount } from '@vue/test-utils';
import { nextTick } from 'vue';
import { afterEach, expect, it, vi } from 'vitest';
import CommandPaletteOverlay from './CommandPaletteOverlay.vue';

afterEach(() => vi.unstubAllGlobals());

const item = (label: string, more: Partial<PaletteItem> = {}): PaletteItem => ({
  id: label.toLowerCase().replaceAll(' ', '-'),
  command: label,
  label,
  group: 'Timer',
  ...more,
});

const items = [
  item('Start timer', { disabled: true, reason: 'No task', detail: 'Hidden' }),
  item('Quick log time', { command: 'quick-log-time' }),
  item('Log time', { disabled: true, detail: 'Review' }),
  item('New tab', { group: 'Tabs' }),
  item('Settings', { group: 'App' }),
];

async function openPalette({ isMac = false } = {}) {
  const bridge = createTestBridge();
  const page = mount(CommandPaletteOverlay, { attachTo: document.body });
  const open = async () => {
    bridge.emit('command-palette-open', { items, theme: 'light', isMac });
    await nextTick();
    await nextTick();
  };
  await open();
  bridge.sent.length = 0;
  const press = async (key: string, more: KeyboardEventInit = {}) => {
    const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true, ...more });
    page.get('input').element.dispatchEvent(event);
    await nextTick();
  };
  return {
    page,
    open,
    press,
    type: (text: string) => page.get('input').setValue(text),
    labels: () => page.findAll('.label').map((label) => label.text()),
    highlighted: () => page.find('.highlighted .label'),
    heard: () => bridge.sent.splice(0).map(({ channel, args }) => [channel, ...args]),
  };
}

it('lists all entries under their groups, and begins with the first that can run', async () => {
  const { page, highlighted } = await openPalette();
  expect(page.findAll('.heading').map((heading) => heading.text())).toEqual([
    'Timer',
    'Tabs',
    'App',
  ]);
  expect(highlighted().text()).toBe('Quick log time');
  expect(document.activeElement).toBe(page.get('input').element);
  expect(page.findAll('.note').map((note) => note.text())).toEqual(['No task', 'Review']);
});

it('walks round the entries that can run', async () => {
  const { page, press, highlighted, heard } = await openPalette();
  await press('ArrowUp');
  expect(highlighted().text()).toBe('Settings');
  await press('Tab');
  await press('ArrowDown');
  expect(highlighted().text()).toBe('New tab');
  await press('Tab', { shiftKey: true });
  expect(highlighted().text()).toBe('Quick log time');

  const [blocked] = page.findAll('[role="option"]');
  await blocked?.trigger('mousemove');
  expect(highlighted().exists()).toBe(false);
  await press('Enter');
  await blocked?.trigger('click');
  expect(heard()).toEqual([]);
});

it('runs what was searched for, and starts afresh when it opens again', async () => {
  const { page, open, type, press, labels, heard } = await openPalette();
  await type('  tab');
  expect(labels()).toEqual(['New tab']);
  expect(page.find('.heading').exists()).toBe(false);
  await press('Enter', { isComposing: true });
  await press('Enter');
  expect(heard()).toEqual([['command-palette-select', { id: 'new-tab' }]]);

  await type('zzzz');
  expect(page.text()).toContain('No commands or tabs match “zzzz”.');
  await open();
  expect(labels()).toHaveLength(items.length);
  expect(page.get('input').element.value).toBe('');
});

it('offers to log the time that was typed', async () => {
  const { type, press, labels, heard } = await openPalette();
  await type(' 45 min ');
  expect(labels()).toEqual(['Log time: “45 min”']);
  await press('Enter');
  expect(heard()).toEqual([
    ['command-palette-select', { id: 'quick-log-from-text', text: '45 min' }],
  ]);
});

it.each([
  [false, 'Ctrl+Shift+K to close', { ctrlKey: true }, { metaKey: true }],
  [true, '⇧⌘K to close', { metaKey: true }, { ctrlKey: true }],
])('closes by its own keys (macOS: %s)', async (isMac, hint, own, other) => {
  const { page, press, heard } = await openPalette({ isMac });
  expect(page.text()).toContain(hint);
  await press('K', { shiftKey: true, ...other });
  await press('K', { shiftKey: true, altKey: true, ...own });
  expect(heard()).toEqual([]);
  await press('K', { shiftKey: true, ...own });
  await press('Escape');
  await page.trigger('mousedown');
  await page.get('[role="dialog"]').trigger('mousedown');
  window.dispatchEvent(new Event('blur'));
  expect(heard()).toEqual(Array(4).fill(['command-palette-close']));
});
