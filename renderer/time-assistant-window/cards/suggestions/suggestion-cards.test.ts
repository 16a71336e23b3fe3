import type { ProjectGuess } from '@common/time-assistant/records/guesses';
import type { SuggestedLog } from '@common/time-assistant/records/suggestions';
import { makeDay } from '@dev/profile/activity/made-day';
import { createTestBridge } from '@shared/testing/bridge';
import { mount } from '@vue/test-utils';
import { createPinia, setActivePinia } from 'pinia';
import { afterEach, beforeEach, expect, it } from 'vitest';
import type { ListedCalendarEntry } from '../../calendar/records';
import { descriptionLines, suggestionTitle } from './suggestion-texts';
import SuggestedCalendarCard from './SuggestedCalendarCard.vue';
import TimelineLogCard from './TimelineLogCard.vue';

const [made] = makeDay('2027-01-05', 'a', { sessions: 4, blocks: 1 }).suggestedLogs;

beforeEach(() => {
  setActivePinia(createPinia());
  createTestBridge();
});
afterEach(() => document.body.replaceChildren());

type CardProps = InstanceType<typeof TimelineLogCard>['$props'];

function openLog(changes: Partial<SuggestedLog> = {}, props: Partial<CardProps> = {}) {
  const times = { startTime: Date.UTC(2027, 0, 5, 9), duration: 2_700_000 };
  const log = { ...made, ...times, id: 's', ...changes } as SuggestedLog;
  return mount(TimelineLogCard, {
    props: { log, height: 148, appInfoMap: {}, sessionsOf: () => [], ...props },
    attachTo: document.body,
  });
}

const guess = (source: ProjectGuess['source']): ProjectGuess => ({
  source,
  projectId: '7',
  projectName: 'Shop',
  taskId: '8',
  taskName: 'Checkout',
  reason: 'Checkout in the title',
});

it('names a suggestion after its block, or after the beginning of its description', () => {
  const long = `${'word '.repeat(9)}wording, and more`;
  const block = (title: string) => ({ label: { title, source: 'keyword' as const } });
  expect(
    [
      suggestionTitle({ description: long }, block('Checkout')),
      suggestionTitle({ description: long }, block(' ')),
      suggestionTitle({ description: '' }),
    ].map((title) => title.replace('word '.repeat(9), '9 words ')),
  ).toEqual(['Checkout', `${'word '.repeat(8)}word...`, 'Untitled']);
  expect([descriptionLines(148, false), descriptionLines(148, true)]).toEqual([2, 1]);
});

it('logs to a project that a person or a rule chose, never to one that the AI guessed', async () => {
  const byRule = openLog({}, { guess: guess('rule') });
  await byRule.get('[aria-label="Log time"]').trigger('click');
  const item = {
    id: 's',
    projectId: '7',
    taskName: 'Checkout',
    guessInfo: { confidenceLabel: 'Guess' },
  };
  expect(byRule.emitted('log')).toMatchObject([[item]]);

  const byAI = openLog({}, { guess: guess('ai') });
  expect(byAI.text()).toContain('Shop › Checkout');
  expect(byAI.find('[aria-label="Log time"]').exists()).toBe(false);
  await byAI.get('[aria-label="Pick project"]').trigger('click');
  expect(byAI.emitted('pick-project')).toEqual([[{ id: 's' }]]);

  const data: Record<string, string> = {};
  const dataTransfer = { setData: (type: string, text: string) => (data[type] = text) };
  await byAI.trigger('dragstart', { dataTransfer });
  expect(JSON.parse(data['application/json'] ?? '')).toMatchObject({
    type: 'suggested-log',
    projectId: null,
    guessInfo: null,
  });
});

it('keeps its controls apart from itself', async () => {
  const card = openLog({ mergedPartCount: 3 });
  for (const button of card.findAll('button')) {
    await button.trigger('mousedown');
    await button.trigger('dblclick');
    const drag = new Event('dragstart', { cancelable: true });
    card.element.dispatchEvent(drag);
    expect(drag.defaultPrevented).toBe(true);
    await button.trigger('click');
  }
  // A double click on "Hide" ends on the next card, which has moved up.
  const { element } = card.get('[aria-label="Hide suggestion"]');
  element.dispatchEvent(new MouseEvent('click', { detail: 2 }));
  const { select, edit, unmerge, discard } = card.emitted();
  expect([select, edit, unmerge, discard]).toEqual([
    undefined,
    [[{ id: 's' }]],
    [[{ id: 's' }]],
    [[{ id: 's' }]],
  ]);
});

it('changes the description in place, and loses no word of it', async () => {
  const saved: string[] = [];
  const card = openLog({}, { onUpdate: ({ description }) => void saved.push(description) });
  const write = async (words: string) => {
    await card.setProps({
      log: { ...card.props('log'), description: 'A description', projectId: 7 },
    });
    await card.get('[data-control]').trigger('click');
    const field = card.get('textarea');
    await field.setValue(words);
    return field;
  };
  await (await write('Nothing')).trigger('keydown', { key: 'Escape' });
  const untouched = await write('A description');
  await card.setProps({ log: { ...card.props('log'), description: 'A description, grown' } });
  untouched.element.blur();
  const composed = await write('  New  ');
  // It takes the signs back that are being composed.
  await composed.trigger('keydown', { key: 'Escape', isComposing: true });
  composed.element.blur();
  const interrupted = await write('Offer for');
  // The person looks the name up in another window, and comes back to the field.
  await interrupted.trigger('blur');
  await interrupted.setValue('Offer for Ann');
  interrupted.element.blur();
  await (await write('Typed')).trigger('keydown', { key: 'Enter' });
  await write('Closed');
  // The tab closes by key.
  window.dispatchEvent(new Event('beforeunload'));
  await write('Unfinished');
  // A reload moves it to another group.
  card.unmount();
  expect(saved).toEqual(['New', 'Offer for', 'Offer for Ann', 'Typed', 'Closed', 'Unfinished']);
});

it('is a receipt of the logged time, and can be restored while it is hidden', async () => {
  const logged = openLog({
    timeLogId: 5,
    projectName: 'Shop',
    taskName: 'Checkout',
    billable: false,
    timelog: { startTime: 0, endTime: 2_460_000, minutes: 41 },
  });
  expect(logged.text()).toMatch(/^Shop › Checkout.*Non-billable.*41m/);
  expect(logged.findAll('button')).toEqual([]);
  await logged.trigger('dblclick');
  expect(logged.emitted('edit')).toBeUndefined();

  const hidden = openLog({ status: 'discarded', confidence: 'low' });
  expect(hidden.findAll('button').map((button) => button.text())).toEqual(['Restore']);
  expect(hidden.text()).not.toContain('Check this');
});

it('offers a meeting with its own length and words', async () => {
  const event = {
    id: 'e',
    title: 'Weekly',
    description: '<p>Weekly</p>',
    startTime: 1,
    endTime: 3_600_001,
    duration: 3_600_000,
    editedDuration: 2_700_000,
    projectId: 7,
    status: 'accepted',
    guests: [{ id: 1, fullName: 'Ann' }],
    timelog: null,
  } as ListedCalendarEntry;
  const card = mount(SuggestedCalendarCard, { props: { event, height: 148 } });
  expect(card.text()).toContain('Project set');
  await card.get('[aria-label="Log time"]').trigger('click');
  expect(card.emitted('log')).toMatchObject([
    [
      {
        _isCalendarEvent: true,
        description: 'Weekly',
        duration: 3_600_000,
        editedDuration: 2_700_000,
      },
    ],
  ]);
  await card.setProps({
    event: { ...event, timelog: { id: 4, minutes: 41 } } as ListedCalendarEntry,
  });
  expect(card.text()).toContain('41m');
  await card.trigger('click');
  expect(card.emitted('select')).toEqual([[{ id: 'e', startTime: 1, timeLogId: 4 }]]);
  expect(card.findAll('button')).toEqual([]);
});
