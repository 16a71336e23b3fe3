import type { IpcContext } from '@main/shell/contexts';
import { expect, it, vi } from 'vitest';
import { register } from './ai';

const handlers = vi.hoisted(() => new Map<string, (event: unknown, account?: string) => unknown>());
vi.mock('@main/accounts/session-manager', () => ({ sessionManager: {} }));
vi.mock('@main/shared/registration', () => ({
  handle: (channel: string, handler: () => unknown) => handlers.set(channel, handler),
  listen: vi.fn(),
  sendToOwnPages: vi.fn(),
}));

it('lets one page check the AI limit of an account', () => {
  register({ dataManager: { loadSettings: async () => null } } as unknown as IpcContext);
  const claim = (account?: string) => handlers.get('ai-claim-limit-check')?.({}, account);
  expect([claim('acme'), claim('acme'), claim('beta'), claim()]).toEqual([
    true,
    false,
    true,
    false,
  ]);
});
