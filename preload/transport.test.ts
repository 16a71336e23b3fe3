import { ipcRenderer } from 'electron';
import { expect, it, vi } from 'vitest';
import { transport } from './transport';

vi.mock('electron', () => ({ ipcRenderer: { invoke: vi.fn() } }));

it.each([
  ["Error invoking remote method 'db-edit-account': Error: The disk is full", 'The disk is full'],
  ["Error invoking remote method 'a': TypeError: no 'b': Error: c", "no 'b': Error: c"],
  ["Error invoking remote method 'a': reply was never sent", 'reply was never sent'],
  ['An object could not be cloned.', 'An object could not be cloned.'],
])('refuses a request with the reason alone: %s', async (thrown, reason) => {
  vi.mocked(ipcRenderer.invoke).mockRejectedValue(new Error(thrown));
  await expect(transport.request('db-edit-account')).rejects.toThrow(new Error(reason));
});
