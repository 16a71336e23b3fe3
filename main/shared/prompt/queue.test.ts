import { expect, it } from 'vitest';
import { completePrompt } from './content';
import { PromptQueue, type QueuedPrompt } from './queue';

/** Opens prompts as lines of a diary; `answer` chooses a button of the open one. */
function fixture() {
  const diary: string[] = [];
  let answer: (index: number) => void = () => {};
  /** Until then a prompt has only been opened. */
  const screen = { isFree: true };
  const queue = new PromptQueue((prompt, onAnswer) => {
    const { title } = prompt.content;
    answer = onAnswer;
    diary.push(`${title} opens`);
    return {
      wasShown: screen.isFree,
      bringForward: () => diary.push(`${title} comes forward`),
      close() {
        diary.push(`${title} closes`);
        // A window tells of its end, whoever closed it.
        onAnswer(1);
      },
    };
  });
  const ask = (title: string, more: Partial<QueuedPrompt> = {}) => {
    const buttons = [{ label: 'Yes' }, { label: 'No' }];
    const content = completePrompt({ title, buttons });
    const asked = queue.ask({ content, urgent: false, ...more });
    void asked.then((index) => diary.push(`${title} answers ${index}`));
    return asked;
  };
  return { diary, queue, ask, screen, answer: (index: number) => answer(index) };
}

it('asks one at a time, urgent ones before those that wait', async () => {
  const { diary, ask, answer } = fixture();
  const first = ask('first');
  const second = ask('second');
  const urgent = ask('urgent', { urgent: true });
  answer(0);
  await first;
  answer(1);
  await urgent;
  answer(0);
  await second;
  expect(diary).toEqual([
    'first opens',
    'first comes forward',
    'first closes',
    'urgent opens',
    'first answers 0',
    'urgent closes',
    'second opens',
    'urgent answers 1',
    'second closes',
    'second answers 0',
  ]);
});

it('withdraws a prompt that is no longer needed, whether it waits or shows', async () => {
  const { diary, ask } = fixture();
  let finish = (): void => {};
  const done = new Promise<void>((resolve) => (finish = resolve));
  const shown = ask('shown', { dismissWhen: done });
  const waiting = ask('waiting', { dismissWhen: Promise.reject(new Error('gave up')) });
  expect(await waiting).toBe(-1);
  finish();
  expect(await shown).toBe(-1);
  expect(diary).not.toContain('waiting opens');
});

it('answers a prompt once, and cancels all of them when the app quits', async () => {
  const { diary, queue, ask, answer } = fixture();
  const prompts = [ask('first'), ask('second'), ask('third')];
  queue.cancelAll();
  answer(0);
  expect(await Promise.all(prompts)).toEqual([1, 1, 1]);
  expect(diary.filter((line) => line.endsWith('opens'))).toEqual(['first opens']);
  expect(queue.bringForward()).toBe(false);
});

it('goes on with the next prompt when a window can not be made', async () => {
  const opened: string[] = [];
  const queue = new PromptQueue(({ content }) => {
    if (content.title === 'broken') throw new Error('no window');
    opened.push(content.title);
    return { wasShown: true, bringForward: () => {}, close: () => {} };
  });
  const broken = queue.ask({ content: completePrompt({ title: 'broken' }), urgent: false });
  void queue.ask({ content: completePrompt({ title: 'fine' }), urgent: false });
  await expect(broken).rejects.toThrow('no window');
  expect(opened).toEqual(['fine']);
});

it('gives a page one question at a time', async () => {
  const { diary, ask, answer } = fixture();
  void ask('another', { askedBy: 2 });
  const first = ask('first', { askedBy: 1 });
  expect(await ask('second', { askedBy: 1 })).toBe(1);
  answer(0);
  // Asked again once nobody types, it shows the open one to whoever doesn't see it.
  expect(await ask('again', { askedBy: 1, mayCome: Promise.resolve(true) })).toBe(1);
  expect(diary).toContain('first comes forward');
  answer(0);
  await first;
  void ask('third', { askedBy: 1 });
  expect(diary.filter((line) => line.endsWith('opens'))).toEqual([
    'another opens',
    'first opens',
    'third opens',
  ]);
});

it('holds back what comes by itself, without a place, until it may come', async () => {
  const { diary, queue, ask, answer } = fixture();
  const later = () => {
    let settle = (_comes: boolean): void => {};
    return { mayCome: new Promise<boolean>((resolve) => (settle = resolve)), settle };
  };
  const [first, withdrawn, last] = [later(), later(), later()];
  const held = ask('held', { mayCome: first.mayCome, askedBy: 1 });
  expect(await ask('more of that page', { askedBy: 1 })).toBe(1);
  const gone = ask('gone', { mayCome: withdrawn.mayCome, dismissWhen: Promise.resolve() });
  expect(await gone).toBe(-1);
  withdrawn.settle(true);

  const pressed = ask('pressed');
  first.settle(true);
  await first.mayCome;
  answer(0);
  await pressed;
  answer(0);
  expect(await held).toBe(0);

  const tooLate = ask('too late', { mayCome: last.mayCome });
  queue.cancelAll();
  expect(await tooLate).toBe(1);
  last.settle(true);
  await last.mayCome;
  expect(diary.filter((line) => line.endsWith('opens'))).toEqual(['pressed opens', 'held opens']);
});

it('asks what somebody waits for before what came by itself and is still out of sight', async () => {
  const { diary, queue, ask, answer, screen } = fixture();
  const mayCome = Promise.resolve(true);
  screen.isFree = false;
  const [first, second] = [ask('first', { mayCome }), ask('second', { mayCome })];
  await mayCome;
  expect(queue.bringForward()).toBe(false);
  const pressed = ask('pressed');
  answer(0);
  await pressed;
  screen.isFree = true;
  answer(0);
  await first;
  answer(0);
  await second;
  expect(diary.filter((line) => !line.endsWith('closes'))).toEqual([
    'first opens',
    'pressed opens',
    'first opens',
    'pressed answers 0',
    'second opens',
    'first answers 0',
    'second answers 0',
  ]);
});
