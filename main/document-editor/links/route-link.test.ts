import { expect, it, vi } from 'vitest';
import { createLinkRoute } from './route-link';

const LINK = 'lumivane://document-editor/edit?host=acme.lumivane.example&file=7';

it.each<[string, number, (() => Promise<void>) | null, string[]]>([
  ['nothing when the person declines', 1, null, ['Turn on the Document Editor?']],
  [
    'a restart with the link when the person agrees',
    0,
    () => Promise.resolve(),
    ['Turn on the Document Editor?', 'saved', `restart ${LINK}`],
  ],
  [
    'the reason when it could not be turned on',
    0,
    () => Promise.reject(new Error('No settings to save')),
    ['Turn on the Document Editor?', "The Document Editor couldn't be turned on"],
  ],
])('answers a link while the editor is off with %s', async (_name, answer, save, expected) => {
  const steps: string[] = [];
  const route = createLinkRoute({
    editor: () => null,
    async saveSettings(patch) {
      await save?.();
      expect(patch).toEqual({ documentEditorEnabled: true });
      steps.push('saved');
    },
    ask({ title }) {
      steps.push(title);
      return Promise.resolve(answer);
    },
    async restartWith(link) {
      steps.push(`restart ${link}`);
    },
  });
  await route(LINK, { origin: 'external' });
  expect(steps).toEqual(expected);
});

it('hands links to the editor, which tells of its own failures', async () => {
  const openLink = vi.fn(() => Promise.reject(new Error('no account')));
  const unwanted = () => expect.unreachable();
  const options = { saveSettings: unwanted, ask: unwanted, restartWith: unwanted };
  await createLinkRoute({ editor: () => ({ openLink }), ...options })(LINK, { origin: 'external' });
  expect(openLink).toHaveBeenCalledWith(LINK, { origin: 'external' });
});
