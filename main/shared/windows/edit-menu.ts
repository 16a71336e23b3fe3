import { Menu, type BrowserWindow, type ContextMenuParams, type WebContents } from 'electron';
import { joinGroups, type MenuItems } from '../menus/menu-groups';

/** Spelling, clipboard and selection, on a right click in the window's page. */
export function attachEditMenu(
  window: BrowserWindow,
  itemsAbove: (params: ContextMenuParams) => MenuItems = () => [],
): void {
  const page = window.webContents;
  page.on('context-menu', (_event, params) => {
    const items = joinGroups([itemsAbove(params), spellingItems(page, params), editItems(params)]);
    if (items.length > 0) Menu.buildFromTemplate(items).popup({ window });
  });
}

/** A menu can outlast its page, and a click that fails would end the app. */
export function clickInPage(page: WebContents, act: () => void): () => void {
  return () => {
    if (!page.isDestroyed()) act();
  };
}

export function spellingItems(page: WebContents, params: ContextMenuParams): MenuItems {
  const { misspelledWord, dictionarySuggestions } = params;
  if (!misspelledWord) return [];
  if (dictionarySuggestions.length === 0) return [{ label: 'No suggestions', enabled: false }];
  return dictionarySuggestions.map((word) => ({
    label: word,
    click: clickInPage(page, () => page.replaceMisspelling(word)),
  }));
}

function editItems({ isEditable, editFlags, selectionText }: ContextMenuParams): MenuItems {
  if (!isEditable) return selectionText.trim() ? [{ label: 'Copy', role: 'copy' }] : [];
  return [
    { label: 'Cut', role: 'cut', enabled: editFlags.canCut },
    { label: 'Copy', role: 'copy', enabled: editFlags.canCopy },
    { label: 'Paste', role: 'paste', enabled: editFlags.canPaste },
    { type: 'separator' },
    { label: 'Select All', role: 'selectAll' },
  ];
}
