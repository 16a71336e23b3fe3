import type { ApiReply } from '@common/requests/records';
import { useToasts } from '@shared/kit/dialogs/useToasts';
import { useAlert } from '@shared/page/useAlert';
import { createTestBridge } from '@shared/testing/bridge';
import { accountRecord, jsonReply } from '@shared/testing/records';
import { createPinia, setActivePinia } from 'pinia';
import { beforeEach, expect, it, vi } from 'vitest';
import { effectScope, nextTick, ref, shallowRef } from 'vue';
import type { CalendarEntry } from '../calendar/records';
import { draftBlock } from '../interactions/draft-block';
import { useTimeBlocks } from '../interactions/useTimeBlocks';
import { at, dayStartTs, loggedHour, NO_ANSWER, sent, service } from './testing';
import { useTimelogDrag } from './useTimelogDrag';

const toasts = useToasts();
const options = { getDayStartTs: () => dayStartTs, getAccount: () => accountRecord('a') };

beforeEach(() => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  service.mockReset().mockImplementation(async () => jsonReply({}));
  createTestBridge({ apiRequest: service });
  setActivePinia(createPinia());
  toasts.toasts.value = [];
});

const press = (): MouseEvent => new MouseEvent('mousedown', { clientY: 100 });

function movePointer(by: number): void {
  window.dispatchEvent(new MouseEvent('mousemove', { clientY: 100 + by, buttons: 1 }));
}

function release(by: number): void {
  window.dispatchEvent(new MouseEvent('mouseup', { clientY: 100 + by }));
}

function drag(by: number): void {
  movePointer(by);
  release(by);
}

function undo(): void {
  toasts.toasts.value.find(({ action }) => action)?.action?.onClick?.();
}

const messages = () => toasts.toasts.value.map(({ message }) => message);

function inScope<Result>(use: () => Result): Result {
  const result = effectScope(true).run(use);
  if (!result) throw new Error('No scope');
  return result;
}

const timelog = loggedHour();

const startOf = (start: number) => ({
  timelog: {
    date: new Date(start).toISOString().slice(0, 10),
    time: new Date(start).toISOString().slice(11, 19),
    isUtc: true,
  },
});

it('stores a move once, at its end, and takes it back', async () => {
  const onUpdated = vi.fn();
  const logged = inScope(() => useTimelogDrag({ ...options, onUpdated }));
  const onClick = vi.fn();
  document.body.addEventListener('click', onClick);

  logged.begin(timelog, 'move', press());
  drag(3);
  document.body.click();
  expect([sent(), onClick.mock.calls.length]).toEqual([[], 1]);

  logged.begin(timelog, 'move', press());
  drag(60);
  document.body.click();
  // What opens a card is a click, not a drag.
  expect(onClick).toHaveBeenCalledTimes(1);
  expect(logged.overrides.get('7')).toMatchObject({ startTs: at(9, 30), saving: true });
  expect(logged.canDrag(timelog)).toBe(false);
  await vi.waitFor(() => expect(messages()).toEqual(['Moved to 9:30 AM']));
  expect(onUpdated).toHaveBeenCalledWith({ id: 7, changes: { start: at(9, 30) } });

  undo();
  await vi.waitFor(() => expect(onUpdated).toHaveBeenCalledTimes(2));
  expect(sent()).toEqual([
    ['PATCH time/7.json', startOf(at(9, 30))],
    ['PATCH time/7.json', startOf(at(9))],
  ]);
  // A list that was asked for before doesn't know of it.
  logged.settle(0);
  expect(logged.overrides.get('7')).toMatchObject({ startTs: at(9), saving: false });
  logged.settle(performance.now());
  expect(logged.overrides.size).toBe(0);
});

it('sends an "Undo" after the later drag that is still being saved', async () => {
  const logged = inScope(() => useTimelogDrag({ ...options, onUpdated: vi.fn() }));
  logged.begin(timelog, 'move', press());
  drag(60);
  await vi.waitFor(() => expect(messages()).toHaveLength(1));

  let answer = (_reply: ApiReply): void => {};
  service.mockImplementationOnce(() => new Promise((resolve) => (answer = resolve)));
  logged.begin(timelog, 'move', press());
  drag(120);
  undo();
  expect(logged.overrides.get('7')?.startTs).toBe(at(9));
  await vi.waitFor(() => expect(service).toHaveBeenCalledTimes(2));
  answer(jsonReply({}));
  await vi.waitFor(() => expect(sent()[2]).toEqual(['PATCH time/7.json', startOf(at(9))]));
  await vi.waitFor(() => expect(logged.savingIds.size).toBe(0));
  expect(logged.overrides.get('7')?.startTs).toBe(at(9));
});

it('drops a drag at Escape, and when the button was let go elsewhere', async () => {
  const logged = inScope(() => useTimelogDrag({ ...options, onUpdated: vi.fn() }));
  const [onKey, onClick] = [vi.fn(), vi.fn()];
  document.body.addEventListener('keydown', onKey);
  document.body.addEventListener('click', onClick);
  for (const stop of [
    () => window.dispatchEvent(new MouseEvent('mousemove', { clientY: 180, buttons: 0 })),
    () => document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' })),
  ]) {
    logged.begin(timelog, 'resize-bottom', press());
    movePointer(60);
    await vi.waitFor(() => expect(logged.drag.value).not.toBeNull());
    stop();
    release(60);
    document.body.click();
    expect(logged.drag.value).toBeNull();
  }
  expect([sent(), onKey.mock.calls]).toEqual([[], []]);
  // The first release was that of another press; the second one belongs to the drag.
  expect(onClick).toHaveBeenCalledTimes(1);
});

it('leaves the field that somebody writes in, as any other press does', () => {
  const logged = inScope(() => useTimelogDrag({ ...options, onUpdated: vi.fn() }));
  const description = document.body.appendChild(document.createElement('textarea'));
  description.focus();
  logged.begin(timelog, 'move', press());
  release(0);
  expect(document.activeElement).toBe(document.body);

  const card = document.body.appendChild(document.createElement('div'));
  card.tabIndex = -1;
  card.addEventListener('mousedown', (event) => logged.begin(timelog, 'move', event));
  description.focus();
  card.dispatchEvent(press());
  release(0);
  expect(document.activeElement).toBe(card);
});

it.each([
  [
    jsonReply({ message: 'The day is approved' }, 400),
    "Couldn't save this change. Lumivane refused it: The day is approved.",
    [],
  ],
  [jsonReply({}, 410), 'This time entry is no longer in Lumivane.', [{ id: 7, deleted: true }]],
  [
    NO_ANSWER,
    "Lumivane didn't answer. Your change may have been saved — check before trying again.",
    [{ id: 7, changes: { minutes: 90 }, uncertain: true }],
  ],
])('puts an entry back when its change fails, and says so', async (reply, sentence, reports) => {
  const onUpdated = vi.fn();
  const logged = inScope(() => useTimelogDrag({ ...options, onUpdated }));
  service.mockResolvedValue(reply);
  logged.begin(timelog, 'resize-bottom', press());
  drag(60);
  await vi.waitFor(() => expect(messages()).toEqual([sentence]));
  expect([logged.overrides.size, logged.canDrag(timelog)]).toEqual([0, true]);
  expect(onUpdated.mock.calls.flat()).toEqual(reports);
});

const draft = { startTs: at(9), endTs: at(10), projectId: 3, projectName: 'Website' };
const block: CalendarEntry = {
  ...draftBlock({ ...draft, taskId: null, taskName: '' }),
  ...{ id: 'e1', calendarId: 5, isDraft: false },
};

function withTask(taskId: number | null, timelogId?: number): CalendarEntry {
  if (!block.timeBlock) throw new Error('Not a time block');
  const timelogOf = timelogId ? { id: timelogId } : null;
  return { ...block, timeBlock: { ...block.timeBlock, taskId, timelog: timelogOf } };
}

function openBlocks() {
  const listed = shallowRef([block]);
  const askedAt = ref(0);
  const events = { onChanged: vi.fn(), onTimelogDeleted: vi.fn() };
  const blocks = inScope(() =>
    useTimeBlocks({
      ...{ ...options, ...events },
      timeBlocks: () => listed.value,
      askedAt: () => askedAt.value,
    }),
  );
  return { listed, askedAt, blocks, ...events };
}

it('moves a time block as it is by then, though the day loaded again meanwhile', async () => {
  const { listed, blocks } = openBlocks();
  blocks.begin(block, 'move', press());
  movePointer(120);
  listed.value = [withTask(8, 21)];
  await vi.waitFor(() => expect(blocks.shownBlocks.value[0]?.startTime).toBe(at(10)));
  release(120);
  await vi.waitFor(() => expect(messages()).toEqual(['Moved to 10:00 AM']));
  expect(sent()[0]).toMatchObject([
    'PATCH calendars/5/events/e1.json',
    { event: { timeblock: { projectId: 3, taskId: 8, timelogId: 21 }, allDay: false } },
  ]);
  expect(blocks.shownBlocks.value[0]?.startTime).toBe(at(10));
});

it('settles what was done here when the next list is there, though it holds no news', async () => {
  const { listed, askedAt, blocks } = openBlocks();
  const made = { ...draft, taskId: null, taskName: '' };
  blocks.setDraft(made);
  blocks.begin(block, 'move', press());
  drag(120);
  // The service tells everybody before it answers.
  listed.value = [
    { ...block, startTime: at(10), endTime: at(11) },
    { ...block, id: 'e2' },
  ];
  await nextTick();
  await vi.waitFor(() => expect(messages()).toHaveLength(1));
  blocks.keepDraft({ startTs: at(12), endTs: at(13) });
  blocks.keepDraft(made);
  blocks.setDraft(null);
  expect([blocks.shownBlocks.value.length, blocks.overrides.size]).toEqual([3, 1]);
  askedAt.value = performance.now();
  await nextTick();
  expect([blocks.shownBlocks.value.length, blocks.overrides.size]).toEqual([2, 0]);
});

it('takes "Undo" and a drag away from a block that is being logged', async () => {
  const { blocks } = openBlocks();
  blocks.begin(block, 'move', press());
  drag(120);
  await vi.waitFor(() => expect(messages()).toHaveLength(1));
  const [toast] = toasts.toasts.value;

  blocks.begin(block, 'move', press());
  movePointer(60);
  await vi.waitFor(() => expect(blocks.drag.value).not.toBeNull());
  blocks.invalidateUndo('e1');
  release(60);
  toast?.action?.onClick?.();
  expect([messages(), service.mock.calls.length, blocks.drag.value]).toEqual([[], 1, null]);
});

it('lets nobody log a block before its new times are saved', async () => {
  const { blocks } = openBlocks();
  for (const [status, isSaved] of [
    [200, true],
    [500, false],
  ] as const) {
    let answer = (_reply: ApiReply): void => {};
    service.mockImplementationOnce(() => new Promise((resolve) => (answer = resolve)));
    blocks.begin(block, 'resize-bottom', press());
    drag(120);
    await vi.waitFor(() => expect(service).toHaveBeenCalled());
    const saved = blocks.whenSaved('e1');
    answer(jsonReply({}, status));
    expect(await saved).toBe(isSaved);
    service.mockClear();
  }
});

it.each([
  ['a time block that is gone already', null, 'DELETE calendars/5/events/e1.json', 0],
  ['of logged time only the log', 21, 'DELETE time/21.json', 1],
])('deletes %s', async (_case, timelogId, request, shown) => {
  const { listed, blocks, onChanged, onTimelogDeleted } = openBlocks();
  const subject = timelogId ? withTask(null, timelogId) : block;
  listed.value = [subject];
  service.mockResolvedValue(jsonReply({}, 404));
  const deleted = blocks.deleteBlock(subject);
  useAlert().handleConfirm();
  await deleted;
  expect(sent()).toEqual([[request, null]]);
  expect(blocks.shownBlocks.value).toHaveLength(shown);
  expect([onChanged.mock.calls.length, onTimelogDeleted.mock.calls.length]).toEqual(
    timelogId ? [0, 1] : [1, 0],
  );
});
