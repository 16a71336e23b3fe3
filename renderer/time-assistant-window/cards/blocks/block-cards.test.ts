import type { SuggestedLog } from '@common/time-assistant/records/suggestions';
import type { WorkBlock } from '@common/time-assistant/records/work-blocks';
import { makeDay } from '@dev/profile/activity/made-day';
import { createTestBridge } from '@shared/testing/bridge';
import { flushPromises, mount } from '@vue/test-utils';
import { createPinia, setActivePinia } from 'pinia';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { useTimeAssistantStore } from '../../store/time-assistant-store';
import CopyPromptButton from './CopyPromptButton.vue';
import MergeWorkBlockModal from './MergeWorkBlockModal.vue';
import { splitRequest } from './split-point';
import SplitWorkBlockModal from './SplitWorkBlockModal.vue';
import TimelineGroupCard from './TimelineGroupCard.vue';

// Three blocks of about five and a half hours each.
const day = makeDay('2027-01-05', 'a', { sessions: 300, blocks: 3 });
const [block, second] = day.workBlocks as [WorkBlock, WorkBlock];

beforeEach(() => {
  setActivePinia(createPinia());
  vi.spyOn(console, 'error').mockImplementation(() => {});
});
afterEach(() => {
  vi.useRealTimers();
  document.body.replaceChildren();
});

function openCard(props: Partial<InstanceType<typeof TimelineGroupCard>['$props']> = {}) {
  const sessionsOf = vi.fn(() => day.sessions.slice(0, 100));
  const card = mount(TimelineGroupCard, {
    props: { block, sessionsOf, appInfoMap: {}, top: 0, height: 600, ...props },
    attachTo: document.body,
  });
  return { card, sessionsOf };
}

it('is clicked, split or selected, as the held keys say', async () => {
  const { card } = openCard();
  await card.trigger('click');
  await card.setProps({ snipEnabled: true });
  await card.trigger('mouseenter', { clientY: 300 });
  expect(card.text()).toMatch(/\d\d:\d\d \(\dh \d+m\)/);
  await card.trigger('click');
  // It is asked for once: the mark comes back when the pointer moves.
  await card.trigger('click');
  await card.setProps({ snipEnabled: false, mergeEnabled: true });
  await card.trigger('click');

  const events = card.emitted();
  expect(events['click-block']).toEqual([[block.id], [block.id]]);
  expect(events['merge-select']).toEqual([[block.id]]);
  expect(events['snip-request']).toHaveLength(1);
  expect(events['snip-request']?.[0]).toMatchObject([
    { blockId: block.id, secondEnd: block.endTime },
  ]);
});

it.each([
  ['with logged time', { locked: true, height: 600 }],
  ['without room for the mark', { locked: false, height: 31 }],
])('splits no block %s', async (_case, props) => {
  const { card } = openCard({ snipEnabled: true, ...props });
  await card.trigger('mouseenter', { clientY: props.height / 2 });
  await card.trigger('click');
  expect(Object.keys(card.emitted())).not.toContain('snip-request');
});

it('looks into the sessions of a low block only when somebody asks', async () => {
  vi.useFakeTimers();
  const { card, sessionsOf } = openCard({ height: 90 });
  expect(sessionsOf).not.toHaveBeenCalled();
  await card.get('[aria-hidden="true"]').trigger('mouseenter');
  await vi.advanceTimersByTimeAsync(500);
  const tooltip = document.querySelector('[role="tooltip"]');
  expect(tooltip?.textContent).toContain('Ticket');
  // Another card's tooltip takes its place.
  document.dispatchEvent(new Event('dismiss-pinned-tooltip'));
  await vi.advanceTimersByTimeAsync(500);
  expect(document.querySelector('[role="tooltip"]')).toBeNull();
});

it('copies the prompt, and says so until a moment after the last time', async () => {
  vi.useFakeTimers();
  const writeText = vi.fn(async () => {});
  vi.stubGlobal('navigator', { clipboard: { writeText } });
  const button = mount(CopyPromptButton, { props: { getText: () => 'Describe this' } }).get(
    'button',
  );
  await button.trigger('click');
  await vi.advanceTimersByTimeAsync(1000);
  await button.trigger('click');
  await vi.advanceTimersByTimeAsync(1000);
  expect(button.attributes('title')).toBe('Copied!');
  await vi.advanceTimersByTimeAsync(500);
  expect(button.attributes('title')).toBe('Copy prompt');
  expect(writeText.mock.calls).toEqual([['Describe this'], ['Describe this']]);

  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  writeText.mockRejectedValue(new Error('denied'));
  await button.trigger('click');
  await vi.advanceTimersByTimeAsync(0);
  expect([button.attributes('title'), warn.mock.calls.length]).toEqual(['Copy prompt', 1]);
});

const text = (): string => document.body.textContent?.replace(/\s+/g, ' ') ?? '';

async function press(name: string): Promise<void> {
  const buttons = [...document.querySelectorAll('button')];
  buttons.find(({ textContent }) => textContent?.trim() === name)?.click();
  await flushPromises();
}

/** The store with the day, and an engine that can be slow and refuse. */
async function openDay(answers: Parameters<typeof createTestBridge>[0]) {
  const { desktop } = createTestBridge({
    getCurrentAccountUuid: async () => 'a',
    getDayTimeline: async (date) => ({ ...day, date }),
    timeAssistantGetAppInfo: async () => ({}),
    ...answers,
  });
  const store = useTimeAssistantStore();
  store.setSelectedDate(day.date);
  await flushPromises();
  return { desktop, store };
}

it('splits once, on the day that the dialog was opened with, and tries again', async () => {
  let refuse = (_reason: Error): void => {};
  const split = vi.fn(() => new Promise<never>((_resolve, reject) => (refuse = reject)));
  const { desktop, store } = await openDay({ splitWorkBlock: split });
  const at = block.startTime + 3_600_000;
  const request = splitRequest(block, at, 'Checkout');
  const dialog = mount(SplitWorkBlockModal, { props: { modelValue: true, request } });
  expect(text()).toContain('First part1h 06:00 – 07:00');
  expect(text()).toContain('Linked time entries 1 will also be split.');

  await press('Split');
  await press('Splitting…');
  refuse(new Error('logged time in the block'));
  await flushPromises();
  expect(text()).toContain("This suggestion couldn't be split.");
  expect(dialog.emitted()).toEqual({});

  store.setSelectedDate('2027-01-06');
  desktop.splitWorkBlock.mockResolvedValue({
    splitTimestampMs: at,
    firstSuggestionId: null,
    secondSuggestionId: null,
  });
  await press('Split');
  expect(split.mock.calls).toEqual(Array(2).fill([block.id, at, day.date, 'a']));
  expect(dialog.emitted()).toEqual({ done: [[]], 'update:modelValue': [[false]] });
});

it('leaves a dialog alone that was opened anew while the first edit ran', async () => {
  let finish = (): void => {};
  const answer = { splitTimestampMs: 0, firstSuggestionId: null, secondSuggestionId: null };
  await openDay({
    splitWorkBlock: () => new Promise((resolve) => (finish = () => resolve(answer))),
  });
  const request = splitRequest(block, block.startTime + 3_600_000, 'Checkout');
  const dialog = mount(SplitWorkBlockModal, { props: { modelValue: true, request } });
  await press('Split');
  await dialog.setProps({ modelValue: false });
  await dialog.setProps({ modelValue: true });
  finish();
  await flushPromises();
  expect(dialog.emitted()).toEqual({});
});

it('merges around logged time, and says which parts are left', async () => {
  const merge = vi.fn();
  const mergeAround = vi.fn(async () => ({ merges: [], failed: 1 }));
  await openDay({ mergeWorkBlocks: merge, mergeWorkBlocksAroundLogged: mergeAround });
  const hour = 3_600_000;
  const blocks = [0, 1, 2].map((place): WorkBlock => {
    const startTime = block.startTime + place * hour;
    return { ...second, id: `part-${place}`, startTime, endTime: startTime + hour };
  });
  const logged = {
    ...day.suggestedLogs[0],
    workBlockIds: ['part-2'],
    timeLogId: 7,
  } as SuggestedLog;
  logged.startTime = blocks[2]?.startTime ?? 0;
  const dialog = mount(MergeWorkBlockModal, {
    props: { modelValue: true, blocks, suggestedLogs: [logged] },
  });
  await press('Merge');
  expect(merge).not.toHaveBeenCalled();
  await press('Merge the parts either side');
  expect(mergeAround.mock.calls).toEqual([[['part-0', 'part-1', 'part-2'], day.date, 'a']]);
  expect(text()).toContain("The parts couldn't be merged.");

  await dialog.setProps({ modelValue: false });
  await dialog.setProps({ modelValue: true, suggestedLogs: [] });
  expect(text()).not.toContain("couldn't");
  await press('Merge');
  expect(merge).toHaveBeenCalledOnce();
  expect(dialog.emitted('done')).toHaveLength(1);
});
