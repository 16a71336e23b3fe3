import { expect, it, vi } from 'vitest';
import { createTestParts } from '../testing';

it('holds the last account that was chosen until the strip can take it', () => {
  const parts = createTestParts();
  const { accountChoice } = parts;
  const sent = vi.spyOn(parts, 'sendToRenderer');
  for (const accountUuid of ['a', 'b']) accountChoice.switchAccount({ accountUuid });
  expect(sent).not.toHaveBeenCalled();
  accountChoice.stripIsReady();
  accountChoice.stripLoads();
  accountChoice.stripIsReady();
  accountChoice.switchAccount({ accountUuid: 'c' });
  expect(sent.mock.calls).toEqual([
    ['switch-account', { accountUuid: 'b' }],
    ['switch-account', { accountUuid: 'c' }],
  ]);
});

it('lets its user go back to the account that the window has not left yet', () => {
  const parts = createTestParts();
  const { accountChoice, state } = parts;
  state.accountUuid = 'a';
  accountChoice.switchAccount({ accountUuid: 'b' });
  expect(accountChoice.chosenAccount()).toBe('b');
  accountChoice.switchAccount({ accountUuid: 'a' });
  expect(accountChoice.chosenAccount()).toBe('a');
  state.accountUuid = 'c';
  expect(accountChoice.chosenAccount()).toBe('c');
});

it('keeps commands waiting for the tabs of another account, not of the same', () => {
  const parts = createTestParts();
  parts.state.accountUuid = 'a';
  parts.state.activeTabId = 'tab';
  const waits = ['a', 'b'].map((accountUuid) => {
    parts.accountChoice.switchAccount({ accountUuid });
    return parts.firstTab.whenShown(() => {});
  });
  expect(waits).toEqual([false, true]);
});
