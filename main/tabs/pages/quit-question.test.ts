import type { AppPromptOptions } from '@common/prompt/records';
import { expect, it, vi } from 'vitest';
import type { TabWindowParts } from '../parts';
import { mayLeavePages } from './quit-question';

const { ask, typesOn } = vi.hoisted(() => ({
  ask: vi.fn<(question: AppPromptOptions) => Promise<number>>(() => Promise.resolve(0)),
  typesOn: vi.fn(() => Promise.resolve(true)),
}));
vi.mock('@main/shared/prompt', () => ({ showAppPrompt: ask }));
vi.mock('@main/shared/typing-rest', () => ({ whenAttentive: typesOn }));

/** A tab whose page holds on to what somebody typed. */
const tab = (title: string) => {
  const page = {
    isGone: false,
    isDestroyed: () => page.isGone,
    isCrashed: () => false,
    mainFrame: { executeJavaScript: () => Promise.resolve(true) },
    getTitle() {
      if (page.isGone) throw new TypeError('Object has been destroyed');
      return title;
    },
  };
  return { type: 'site', page };
};

it('asks about the pages that are still there once the person looks up', async () => {
  const first = tab('First');
  const tabs = [first, tab('Second')];
  const parts = {
    liveViews: () => tabs.filter(({ page }) => !page.isGone).map((view) => ['', view]),
    leftPages: { all: () => [] },
    registry: { tabIdForContents: () => null },
    window: null,
  } as unknown as TabWindowParts;
  typesOn.mockImplementationOnce(() => {
    first.page.isGone = true;
    return Promise.resolve(true);
  });
  expect(await mayLeavePages(parts, 0)).toBe(true);
  expect(ask.mock.calls.map(([{ body }]) => body)).toEqual([
    'What you typed on "Second" may not be saved.',
  ]);
});
