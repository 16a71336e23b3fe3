import { installAtQuit, isUpdateDownloading } from '@main/support/updater';
import { app } from 'electron';
import { expect, it, vi } from 'vitest';
import { relaunchNow } from './next-launch';

vi.mock('@main/shared/logger', () => ({ log: vi.fn() }));
vi.mock('@main/support/updater', () => ({ installAtQuit: vi.fn(), isUpdateDownloading: vi.fn() }));

it('leaves a restart to the update that waits, and prepares none that nobody wants', async () => {
  const relaunch = vi.spyOn(app, 'relaunch').mockReturnValue();
  const restart = (isWanted: boolean) =>
    relaunchNow({
      async requestUserQuit(prepare) {
        if (isWanted) prepare?.();
        return isWanted;
      },
    });

  vi.mocked(isUpdateDownloading).mockReturnValueOnce(true);
  expect(await restart(true)).toEqual({ relaunched: false, reason: 'update-downloading' });
  expect(await restart(false)).toEqual({ relaunched: false, reason: 'kept-open' });
  expect(installAtQuit).not.toHaveBeenCalled();
  vi.mocked(installAtQuit).mockReturnValueOnce(true);
  expect(await restart(true)).toEqual({ relaunched: true });
  expect(relaunch).not.toHaveBeenCalled();
  await restart(true);
  expect(relaunch).toHaveBeenCalledOnce();
});
