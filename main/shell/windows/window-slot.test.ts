import { expect, it, onTestFinished, vi } from 'vitest';
import { provideAppFolder, testHost } from './testing';
import { WindowSlot } from './window-slot';
import { SMALL_WINDOWS } from './window-table';

it('shows a window that never says that it is ready', async () => {
  provideAppFolder();
  const window = new WindowSlot(SMALL_WINDOWS.notepad, testHost).open({
    place: { x: 0, y: 0, ...SMALL_WINDOWS.notepad.size },
    stand: { alwaysOnTop: true },
    handOver: null,
  });
  onTestFinished(() => window.destroy());
  const emit = window.emit.bind(window);
  vi.spyOn(window, 'emit').mockImplementation(
    (name: string | symbol, ...rest: unknown[]) => name !== 'ready-to-show' && emit(name, ...rest),
  );
  await vi.waitFor(() => expect(window.isVisible()).toBe(true), { timeout: 5000 });
});
