import { createTabWindowTestBridge } from '@shared/testing/bridge';
import { mount } from '@vue/test-utils';
import { expect, it } from 'vitest';
import { nextTick } from 'vue';
import TabWebViewOverlay from './TabWebViewOverlay.vue';

const TAB = { tabId: 'a' };
const FAILURE = { errorCode: -105, errorDescription: 'net::ERR_NAME_NOT_RESOLVED', url: '' };
const FAILED = "We couldn't load this tab";
const STUCK = /isn't responding/;

function openOverlay() {
  const { emit, sent } = createTabWindowTestBridge();
  const overlay = mount(TabWebViewOverlay, { props: { activeTabId: 'a' } });
  /** What went out since the last call. */
  const told = () => sent.splice(0).map(({ channel, args }) => [channel, args[0]]);
  return { emit, told, overlay };
}

it('shows the toast of a page that hangs only while no card covers it, and for its own tab', async () => {
  const { emit, told, overlay } = openOverlay();
  emit('tab-load-failed', { ...TAB, ...FAILURE });
  emit('tab-unresponsive', TAB);
  await nextTick();
  expect(overlay.text()).toContain(FAILED);
  expect(told()).toEqual([]);

  emit('tab-load-recovered', TAB);
  await nextTick();
  expect(overlay.text()).toBe('');
  const toast = { key: 'tab-unresponsive', duration: 0, message: expect.stringMatching(STUCK) };
  const shown = ['tab-window-toast', expect.objectContaining(toast)];
  const hidden = ['tab-window-toast-hide', { key: 'tab-unresponsive' }];
  expect(told()).toEqual([shown]);

  await overlay.setProps({ activeTabId: 'b' });
  expect(told()).toEqual([hidden]);
  await overlay.setProps({ activeTabId: 'a' });
  expect(told()).toEqual([shown]);
  emit('tab-responsive', TAB);
  await nextTick();
  expect(told()).toEqual([hidden]);
});

it('keeps the card when a cover ends that is not there, and takes it away at once on Reload', async () => {
  const { emit, told, overlay } = openOverlay();
  emit('tab-reloading-start', TAB);
  emit('tab-crashed', { ...TAB, reason: 'oom', exitCode: 1, crashCount: 2 });
  emit('tab-reloading-end', TAB);
  await nextTick();
  expect(overlay.text()).toMatch(/keeps crashing.*Reason: oom/);
  await overlay.get('button').trigger('click');
  expect(overlay.text()).toBe('');
  expect(told()).toEqual([['tab-recover', TAB]]);
});

it('loads all tabs again that failed, once the computer is online', async () => {
  const { emit, told, overlay } = openOverlay();
  emit('tab-load-failed', { tabId: 'b', ...FAILURE });
  emit('tab-crashed', { ...TAB, reason: '', exitCode: 1, crashCount: 2 });
  window.dispatchEvent(new Event('online'));
  expect(told()).toEqual([['tab-recover', { tabId: 'b' }]]);
  await overlay.setProps({ activeTabId: 'b' });
  expect(overlay.text()).toBe('');
});
