import { mount } from '@vue/test-utils';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { nextTick } from 'vue';
import LastEditedIndicator from './LastEditedIndicator.vue';

let isHidden = false;

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(document, 'hidden', 'get').mockImplementation(() => isHidden);
});

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

async function pass(milliseconds: number) {
  vi.advanceTimersByTime(milliseconds);
  await nextTick();
}

async function turnPage(hidden: boolean) {
  isHidden = hidden;
  document.dispatchEvent(new Event('visibilitychange'));
  await nextTick();
}

it('follows the clock while the page is seen, and catches up afterwards', async () => {
  const others = vi.getTimerCount();
  const indicator = mount(LastEditedIndicator, { props: { lastTimestamp: Date.now() } });
  expect(indicator.text()).toBe('Saved just now');
  await pass(30_000);
  expect(indicator.text()).toBe('Saved 30 seconds ago');

  await turnPage(true);
  expect(vi.getTimerCount()).toBe(others);
  await pass(90_000);
  await turnPage(false);
  expect(indicator.text()).toBe('Saved 2 minutes ago');

  await indicator.setProps({ lastTimestamp: Date.now(), updateInterval: 0 });
  expect(indicator.text()).toBe('Saved just now');
  expect(vi.getTimerCount()).toBe(others);
  await indicator.setProps({ isSaving: true });
  expect(indicator.text()).toBe('Saving…');
  await indicator.setProps({ isSaving: false, lastTimestamp: 0 });
  expect(indicator.text()).toBe('');
});
