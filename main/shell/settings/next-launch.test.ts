import { isUpdateDownloading, restartIntoUpdate } from '@main/support/updater';
import { app } from 'electron';
import { expect, it, vi } from 'vitest';
import { relaunchNow } from './next-launch';

vi.mock('@main/shared/logger', () => ({ log: vi.fn() }));
vi.mock('@main/support/updater', () => ({
  isUpdateDownloading: vi.fn(),
  restartIntoUpdate: vi.fn(),
}));

it('leaves a restart to the update that waits, and lets one on its way arrive', () => {
  vi.spyOn(app, 'quit').mockReturnValue();
  const relaunch = vi.spyOn(app, 'relaunch').mockReturnValue();
  vi.mocked(isUpdateDownloading).mockReturnValueOnce(true);
  expect(relaunchNow()).toEqual({ relaunched: false, reason: 'update-downloading' });
  vi.mocked(restartIntoUpdate).mockReturnValueOnce(true);
  expect(relaunchNow()).toEqual({ relaunched: true });
  expect(relaunch).not.toHaveBeenCalled();
  relaunchNow();
  expect(relaunch).toHaveBeenCalledOnce();
});
