import { expect, it, vi } from 'vitest';
import { createLinkRoute } from './route-link';

const LINK = 'lumivane://document-editor/edit?host=acme.lumivane.example&file=7';

const QUESTION = 'Turn on the Document Editor?';

it.each([
  ['nothing when the person declines', { answer: 1 }, [QUESTION]],
  ['a restart with the link when the person agrees', {}, [QUESTION, 'on', `restart ${LINK}`]],
  [
    'nothing changed when they keep the app open after all',
    { restarts: false },
    [QUESTION, 'on', `restart ${LINK}`, 'off'],
  ],
  [
    'the reason when it could not be turned on',
    { canSave: false },
    [QUESTION, "The Document Editor couldn't be turned on"],
  ],
])('answers a link while the editor is off with %s', async (_name, situation, expected) => {
  const { answer, restarts, canSave } = { answer: 0, restarts: true, canSave: true, ...situation };
  const steps: string[] = [];
  const route = createLinkRoute({
    editor: () => null,
    async turnOn(isOn) {
      if (!canSave) throw new Error('No settings to save');
      steps.push(isOn ? 'on' : 'off');
      return false;
    },
    ask({ title }) {
      steps.push(title);
      return Promise.resolve(answer);
    },
    async restartWith(link) {
      steps.push(`restart ${link}`);
      return restarts;
    },
  });
  await route(LINK, { origin: 'external' });
  expect(steps).toEqual(expected);
});

it('hands links to the editor, which tells of its own failures', async () => {
  const openLink = vi.fn(() => Promise.reject(new Error('no account')));
  const unwanted = () => expect.unreachable();
  const options = { turnOn: unwanted, ask: unwanted, restartWith: unwanted };
  await createLinkRoute({ editor: () => ({ openLink }), ...options })(LINK, { origin: 'external' });
  expect(openLink).toHaveBeenCalledWith(LINK, { origin: 'external' });
});
