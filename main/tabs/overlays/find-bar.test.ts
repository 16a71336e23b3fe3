import './testing';
import { expect, it, vi } from 'vitest';
import { addTestTab, createTestParts } from '../testing';

it('begins anew for another text or tab, and else steps', () => {
  const parts = createTestParts();
  const { findBar, state } = parts;
  const pages = ['1', '2'].map((tabId) => addTestTab(parts, tabId).page);
  const searches: string[] = [];
  for (const [index, page] of pages.entries()) {
    vi.spyOn(page, 'findInPage').mockImplementation((text, options) => {
      const how = options?.findNext ? 'new' : options?.forward ? 'next' : 'previous';
      return searches.push(`${index + 1} ${text} ${how}`);
    });
    vi.spyOn(page, 'stopFindInPage').mockReturnValue();
  }

  state.activeTabId = '1';
  findBar.findInPage('a');
  findBar.findInPage('a');
  findBar.findInPage('a', { forward: false });
  findBar.findInPage('a', { findNext: true });
  findBar.findInPage('ab');
  state.activeTabId = '2';
  findBar.findInPage('ab');
  findBar.stopFindInPage();
  findBar.findInPage('ab');
  const expected = ['1 a new', '1 a next', '1 a previous', '1 a new', '1 ab new'];
  expect(searches).toEqual([...expected, '2 ab new', '2 ab new']);
});

it('closes with Escape, but for one that ends the editor of a tab’s name', () => {
  const parts = createTestParts();
  const { findBar, state } = parts;
  const { page } = addTestTab(parts, '1');
  state.activeTabId = '1';
  findBar.armKeys(page);
  findBar.open();
  const press = () => {
    const preventDefault = vi.fn();
    page.emit('before-input-event', { preventDefault }, { type: 'keyDown', key: 'Escape' });
    return { isTaken: preventDefault.mock.calls.length > 0, isOpen: findBar.overlay.isOpen };
  };
  state.tabBarEditing = true;
  expect(press()).toEqual({ isTaken: false, isOpen: true });
  state.tabBarEditing = false;
  expect(press()).toEqual({ isTaken: true, isOpen: false });
});

it('goes on in the next page for whoever is typing, and else closes with the page it searched', () => {
  const parts = createTestParts();
  const { findBar, state } = parts;
  const { page } = addTestTab(parts, '1');
  const find = vi.spyOn(page, 'findInPage').mockReturnValue(1);
  const isFocused = vi.spyOn(page, 'isFocused').mockReturnValue(false);
  state.activeTabId = '1';
  findBar.open();
  findBar.setQuery('plan');
  findBar.pageArrived();
  expect(find).toHaveBeenCalledWith('plan', expect.objectContaining({ findNext: true }));
  expect(findBar.overlay.isOpen).toBe(true);
  isFocused.mockReturnValue(true);
  findBar.pageArrived();
  expect(findBar.overlay.isOpen).toBe(false);
});
