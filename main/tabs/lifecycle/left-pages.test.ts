import { expect, it, vi } from 'vitest';
import { addTestTab, createTestParts } from '../testing';

it('lets nobody who comes back to an account wait long for a page that hangs', async () => {
  const parts = createTestParts();
  const { page } = addTestTab(parts, '1', { accountUuid: 'own' });
  const frame = {
    url: 'https://acme.example/',
    framesInSubtree: [],
    executeJavaScript: () => new Promise(() => undefined),
  };
  vi.spyOn(page, 'mainFrame', 'get').mockReturnValue(frame as unknown as Electron.WebFrameMain);
  const close = vi.spyOn(page, 'close').mockReturnValue();

  vi.useFakeTimers();
  parts.leftPages.leave('1');
  const found = parts.leftPages.takeBack('1', 'own');
  await vi.advanceTimersByTimeAsync(3000);
  vi.useRealTimers();
  expect(close).toHaveBeenCalledOnce();
  expect(await found).toBeNull();
});
