import { expect, it, vi } from 'vitest';
import { addTestTab, createTestParts } from '../testing';

it('asks a busy page whether it holds on only when it is free', async () => {
  const parts = createTestParts();
  const tab = addTestTab(parts, '1');
  const { page } = tab;
  let becomeFree = (): void => undefined;
  const isFree = new Promise<void>((resolve) => (becomeFree = resolve));
  const frame = { url: 'https://acme.example/', executeJavaScript: () => isFree };
  vi.spyOn(page, 'mainFrame', 'get').mockReturnValue(frame as unknown as Electron.WebFrameMain);
  const close = vi.spyOn(page, 'close').mockImplementation(() => {
    page.emit('will-prevent-unload', { preventDefault: vi.fn() });
  });
  parts.unsavedInput.watch(tab);

  vi.useFakeTimers();
  const ends = parts.unsavedInput.endsUnasked(tab);
  await vi.advanceTimersByTimeAsync(5000);
  expect(close).not.toHaveBeenCalled();
  becomeFree();
  expect(await ends).toBe(false);
  vi.useRealTimers();
});
