import { describe, expect, it } from 'vitest';
import { leftBehindQuestion } from './left-behind-question';

describe('the question before the editing ends', () => {
  const plan = { name: 'Plan.docx', reason: 'The connection was lost.' };
  const notes = { name: 'Notes.txt', reason: 'Somebody else has locked it.' };

  const ask = (notUploaded: (typeof plan)[], openInApp: (typeof plan)[]) =>
    leftBehindQuestion(
      { notUploaded, openInApp },
      { action: 'Quit', unsentFate: 'Kept here.', openFate: 'Sent later.' },
    );

  it('names one file that was not uploaded, with its reason', () => {
    const question = ask([plan], [notes]);
    expect(question).toMatchObject({
      icon: 'warning',
      title: "Plan.docx hasn't been uploaded",
      body: plan.reason,
      cancelId: 1,
    });
  });

  it('lists several files, unsent ones before those that are only open', () => {
    expect(ask([plan, notes], [])).toMatchObject({
      title: "2 files haven't been uploaded",
      items: [{ title: plan.name, subtitle: plan.reason }, { title: notes.name }],
    });
    expect(ask([], [plan, notes])).toMatchObject({
      icon: 'document',
      title: '2 files are still open',
      items: [{ title: plan.name }, { title: notes.name }],
    });
  });

  it('is left out when nothing stays behind', () => {
    expect(ask([], [])).toBeNull();
  });
});
