import { describe, expect, it } from 'vitest';
import { closeActionFor } from '../main-windows';
import { farewell } from './process-end';
import { quitQuestion } from './user-quit';

describe('closing a window', () => {
  it.each([
    // primary, tabbed window is primary, open documents → Linux, others
    [false, true, true, 'hide', 'hide'],
    [true, true, false, 'quit', 'quit'],
    [true, true, true, 'minimize', 'hide'],
    [true, false, false, 'quit', 'hide'],
    [true, false, true, 'minimize', 'hide'],
  ])(
    'primary %s, tabs %s, documents %s',
    (isPrimary, tabsArePrimary, hasOpenDocuments, ...expected) => {
      const window = { isPrimary, tabsArePrimary, hasOpenDocuments };
      expect([closeActionFor(window, 'linux'), closeActionFor(window, 'win32')]).toEqual(expected);
    },
  );
});

describe('the question before a quit', () => {
  const plan = { name: 'Plan.docx', reason: 'The connection was lost.' };
  const notes = { name: 'Notes.txt', reason: 'Somebody else has locked it.' };

  it('names one file that was not uploaded, with its reason', () => {
    const question = quitQuestion({ notUploaded: [plan], openInApp: [notes] });
    expect(question).toMatchObject({
      icon: 'warning',
      title: "Plan.docx hasn't been uploaded",
      body: plan.reason,
      cancelId: 1,
    });
  });

  it('lists several files, unsent ones before those that are only open', () => {
    expect(quitQuestion({ notUploaded: [plan, notes], openInApp: [] })).toMatchObject({
      title: "2 files haven't been uploaded",
      items: [{ title: plan.name, subtitle: plan.reason }, { title: notes.name }],
    });
    expect(quitQuestion({ notUploaded: [], openInApp: [plan, notes] })).toMatchObject({
      icon: 'document',
      title: '2 files are still open',
      items: [{ title: plan.name }, { title: notes.name }],
    });
  });

  it('is left out when nothing stays behind', () => {
    expect(quitQuestion({ notUploaded: [], openInApp: [] })).toBeNull();
  });
});

it('promises saved data only after a clean-up that worked', () => {
  expect(farewell(true)).toContain('Your data has been saved.');
  expect(farewell(false)).not.toContain('saved');
});
