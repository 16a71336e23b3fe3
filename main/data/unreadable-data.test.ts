import { app, BrowserWindow } from 'electron';
import { expect, it, onTestFinished, vi } from 'vitest';

import { followTyping } from '@main/shared/typing-rest';

import { tellOfUnreadableData } from './unreadable-data';

it('says that the data is damaged once the person is in the app', async () => {
  followTyping();
  const inFront = vi.spyOn(BrowserWindow, 'getFocusedWindow').mockReturnValue(null);
  onTestFinished(() => void vi.restoreAllMocks());
  // Asked when the question opens, which this test can do without.
  const findParent = vi.fn(() => {
    throw new Error('It opens');
  });
  const logger = { log: vi.fn() };
  const dataManager = { whenLoaded: () => Promise.reject(new Error('damaged')) };
  const told = tellOfUnreadableData({ dataManager, logger, findParent });
  await vi.waitFor(() => expect(logger.log).toHaveBeenCalled());
  expect(findParent).not.toHaveBeenCalled();

  inFront.mockReturnValue({} as BrowserWindow);
  app.emit('browser-window-focus', {}, {} as BrowserWindow);
  await expect(told).rejects.toThrow('It opens');
});
