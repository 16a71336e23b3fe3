import type { WebContents } from 'electron';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { TabView } from '../state';
import { addTestTab, createTestParts } from '../testing';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it.each<[page: string, fields: Partial<TabView>, arrives: boolean, owner: string]>([
  ['that is on its way, and takes it by itself', {}, false, 'nobody'],
  ['that has arrived, but still loads', { navigating: true }, true, 'page'],
  ['behind its error card, which has the button', { overlayHidden: true }, false, 'strip'],
])('gives the keyboard in place of a page %s', (_page, fields, arrives, owner) => {
  const parts = createTestParts();
  const tab = addTestTab(parts, '1', fields);
  parts.state.activeTabId = '1';
  const { window } = parts;
  if (!window) throw new Error('The window is not there');
  vi.spyOn(window, 'isFocused').mockReturnValue(true);
  vi.spyOn(window.webContents, 'isFocused').mockReturnValue(false);
  let focused = 'nobody';
  vi.spyOn(window.webContents, 'focus').mockImplementation(() => void (focused = 'strip'));
  vi.spyOn(tab.page, 'focus').mockImplementation(() => void (focused = 'page'));

  parts.focus.follow(tab.page);
  tab.page.emit('did-start-navigation', { isMainFrame: true, isSameDocument: false });
  if (arrives) tab.page.emit('did-navigate');
  parts.focus.focusActiveTab();
  vi.runAllTimers();
  expect(focused).toBe(owner);
});

it('gives the keyboard back to an error card as its window comes to the front again', () => {
  const parts = createTestParts();
  const tab = addTestTab(parts, '1', { overlayHidden: true });
  parts.state.activeTabId = '1';
  const { window } = parts;
  if (!window) throw new Error('The window is not there');
  vi.spyOn(window, 'isFocused').mockReturnValue(true);
  parts.focus.follow(tab.page);
  tab.page.emit('focus');
  const pageFocus = vi.spyOn(tab.page, 'focus');
  parts.focus.giveBack();
  vi.runAllTimers();
  expect(pageFocus).not.toHaveBeenCalled();
});

it('leaves the keyboard with a menu of the strip as the page below arrives', () => {
  const menu = { isFocused: () => true } as WebContents;
  const overlays = { isInteractiveOpen: () => true, openPages: () => [menu] };
  const parts = createTestParts({ fakes: { overlays } });
  const tab = addTestTab(parts, '1');
  parts.state.activeTabId = '1';
  const { window } = parts;
  if (!window) throw new Error('The window is not there');
  vi.spyOn(window, 'isFocused').mockReturnValue(true);
  parts.focus.follow(tab.page);
  parts.focus.changePane();
  const takeKeyboard = vi.spyOn(window.webContents, 'focus');
  tab.page.emit('did-navigate');
  vi.runAllTimers();
  expect(takeKeyboard).not.toHaveBeenCalled();
});
