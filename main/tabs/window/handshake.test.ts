import type { AccountRecord } from '@common/accounts/records';
import { expect, it, vi } from 'vitest';
import { createTestParts } from '../testing';
import { handleTabWindowReady } from './handshake';

it('tells a strip nothing of an account that the person has left meanwhile', async () => {
  let findAccount = (_account: AccountRecord | null): void => undefined;
  const getAccount = () =>
    new Promise<AccountRecord | null>((resolve) => {
      findAccount = resolve;
    });
  const signInStoredAccount = vi.fn();
  const parts = createTestParts({
    context: { dataManager: { getAccount }, sessionManager: { signInStoredAccount } },
    fakes: { pasteLinks: { offerFromClipboard: () => Promise.resolve() } },
  });
  const { state } = parts;
  Object.assign(state, { accountUuid: 'first', initialUrl: 'https://a.example/' });
  state.initialBrandingColor = '#111111';
  const send = vi.spyOn(parts, 'sendToRenderer');
  const ready = handleTabWindowReady(parts);
  send.mockClear();
  state.accountUuid = 'second';
  findAccount(null);
  await ready;
  expect([send.mock.calls, signInStoredAccount.mock.calls]).toEqual([[], []]);
});
