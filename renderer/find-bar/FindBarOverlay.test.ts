import { createTestBridge } from '@shared/testing/bridge';
import { mount } from '@vue/test-utils';
import { nextTick } from 'vue';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import FindBarOverlay from './FindBarOverlay.vue';

beforeEach(() => vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

async function openBar(query = '') {
  const bridge = createTestBridge();
  const page = mount(FindBarOverlay, { attachTo: document.body });
  const field = page.get('input');
  const open = async (asked: string) => {
    bridge.emit('find-bar-open', { query: asked, theme: 'light', tabId: 'tab' });
    await nextTick();
    await nextTick();
  };
  const found = async (matches: number, activeMatchOrdinal = 1) => {
    bridge.emit('find-in-page-result', { tabId: 'tab', matches, activeMatchOrdinal });
    await nextTick();
  };
  /** What was sent since the last look: the channel, and the options of a search. */
  const heard = () =>
    bridge.sent.splice(0).map(({ channel, args }) => {
      const { text, options } = (args[0] ?? {}) as { text?: string; options?: object };
      return options ? [channel, text, ...Object.values(options)] : [channel];
    });
  await open(query);
  heard();
  return { page, field, open, found, heard, count: () => page.find('[role="status"]') };
}

const SEARCH = 'tab-find-in-page';

it('searches when the typing pauses, and clears the highlights at once', async () => {
  const { field, heard, count } = await openBar();
  await field.setValue('ti');
  await field.setValue('time');
  expect(heard()).toEqual([['find-bar-query-changed'], ['find-bar-query-changed']]);
  vi.advanceTimersByTime(100);
  expect(heard()).toEqual([[SEARCH, 'time', true, true]]);

  await field.setValue('times');
  await field.setValue('');
  expect(heard().at(-1)).toEqual(['tab-stop-find-in-page']);
  expect(count().exists()).toBe(false);
  vi.advanceTimersByTime(100);
  expect(heard()).toEqual([]);

  // The last sign of a Korean word is composed until the next key.
  await field.trigger('compositionstart');
  field.element.value = '회의';
  await field.trigger('input');
  vi.advanceTimersByTime(100);
  expect(heard().at(-1)).toEqual([SEARCH, '회의', true, true]);
});

it('steps through more than one match', async () => {
  const { page, field, found, heard, count } = await openBar('time');
  const next = page.get('[aria-label="Next match"]');
  await found(1);
  expect(count().text()).toBe('1/1');
  expect(next.attributes('disabled')).toBeDefined();
  await field.trigger('keydown', { key: 'Enter' });
  expect(heard()).toEqual([]);

  await found(3, 2);
  await next.trigger('click');
  await field.trigger('keydown', { key: 'Enter', shiftKey: true });
  // Ends a word that is being composed.
  await field.trigger('keydown', { key: 'Enter', isComposing: true });
  expect(heard()).toEqual([
    [SEARCH, 'time', true, false],
    [SEARCH, 'time', false, false],
  ]);
});

it('keeps the counts of the same query when it opens again', async () => {
  const { field, open, found, heard, count } = await openBar('time');
  await found(3, 2);
  await open('time');
  expect(count().text()).toBe('2/3');
  expect(heard()).toEqual([[SEARCH, 'time', true, true]]);
  expect(document.activeElement).toBe(field.element);
  await open('other');
  expect(count().text()).toBe('0/0');
});

it('searches for nothing more once it closes', async () => {
  const { field, heard } = await openBar();
  await field.setValue('time');
  heard();
  await field.trigger('keydown', { key: 'Escape' });
  vi.advanceTimersByTime(100);
  expect(heard()).toEqual([['find-bar-close']]);
});
