import type { TabType } from '@common/tabs/records';
import { Menu, shell, type ContextMenuParams } from 'electron';
import { expect, it, vi } from 'vitest';
import { addTestTab, createTestParts } from '../testing';
import { contextMenuItems } from './context-menu';

const SITE = 'https://acme.lumivane.example/';
const PICTURE = `${SITE}avatars/3.png`;

function rightClick(params: Partial<ContextMenuParams>, type: TabType | null = null) {
  const takenLinks: string[] = [];
  const parts = createTestParts({
    context: {
      handleDocumentEditorLink: (url: string) =>
        url.startsWith('lumivane:') && takenLinks.push(url) > 0,
    },
  });
  parts.state.initialUrl = SITE;
  const send = vi.spyOn(parts, 'sendToRenderer');
  const tab = addTestTab(parts, 'one', { type, accountUuid: 'acme', accountRootUrl: SITE });
  const items = contextMenuItems(parts, 'one', tab, params as ContextMenuParams);
  return { tab, items, takenLinks, openedTabs: () => send.mock.calls.map(([, tab]) => tab) };
}

const LINK = ['Open Link in New Tab', 'Copy Link Address', '-'];
const IMAGE = [
  'Open Image in New Tab',
  'Copy Image',
  'Copy Image Address',
  'Save Image As...',
  '-',
];

it.each<[string, Partial<ContextMenuParams>, string[]]>([
  ['the page', {}, []],
  ['a linked image', { mediaType: 'image', srcURL: PICTURE, linkURL: SITE }, [...IMAGE, ...LINK]],
  [
    'a misspelled word in a field',
    { misspelledWord: 'teh', dictionarySuggestions: ['the', 'ten'], isEditable: true },
    ['the', 'ten', '-', 'cut', 'copy', 'paste', '-'],
  ],
  ['selected text', { selectionText: 'some' }, ['copy', '-']],
])('shows for %s what can be done with it', (_name, params, first) => {
  const labels = rightClick(params).items.map(({ label, role, type }) =>
    type === 'separator' ? '-' : (label ?? role),
  );
  expect(labels).toEqual([...first, 'Reload', 'Back', 'Forward']);
});

it.each<[string, TabType | null, object[]]>([
  [`${SITE}app`, null, [{ url: `${SITE}app`, accountUuid: 'acme' }]],
  ['https://a.example/', 'external', [{ url: 'https://a.example/', type: 'external' }]],
  [`${SITE}app`, 'external', [{ url: `${SITE}app`, accountUuid: 'acme' }]],
  ['file:///etc/passwd', null, []],
  ['mailto:a@b.example', null, []],
  ['lumivane://document-editor/edit', null, []],
])('opens %s from a tab of type %s as %j', (linkURL, type, expected) => {
  const openExternal = vi.spyOn(shell, 'openExternal').mockResolvedValue();
  const { items, takenLinks, openedTabs } = rightClick({ linkURL }, type);
  Menu.buildFromTemplate(items).items[0]?.click();
  expect(openedTabs()).toEqual(expected);
  expect(openExternal.mock.calls.flat()).toEqual(linkURL.startsWith('mailto:') ? [linkURL] : []);
  expect(takenLinks).toEqual(linkURL.startsWith('lumivane:') ? [linkURL] : []);
  openExternal.mockRestore();
});

it('stays without effect once its page is gone', async () => {
  const spelling = { misspelledWord: 'teh', dictionarySuggestions: ['the'] };
  const { items, tab } = rightClick({ mediaType: 'image', srcURL: PICTURE, ...spelling });
  tab.page.close();
  await expect.poll(() => tab.page.isDestroyed()).toBe(true);
  for (const item of Menu.buildFromTemplate(items).items) expect(() => item.click()).not.toThrow();
});
