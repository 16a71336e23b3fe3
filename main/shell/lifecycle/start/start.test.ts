import type { AccountRecord } from '@common/accounts/records';
import { BrowserWindow } from 'electron';
import { afterEach, describe, expect, it, vi } from 'vitest';
import { initialAccountFor } from './initial-account';
import { whenStartupSettles } from './start-up-settles';

describe('the first account', () => {
  const accounts = ['first', 'second'].map(
    (uuid) => ({ uuid, account: { installation: { name: uuid, url: '' } } }) as AccountRecord,
  );
  const log = vi.fn();

  it.each([
    ['the last selected one', 'second', {}, 'second'],
    ['the first when that one is gone', 'third', {}, 'first'],
    ['the first when none was selected', undefined, {}, 'first'],
    ['none in a simulated first run', 'second', { LV_SIMULATE_FIRST_RUN: '1' }, undefined],
  ])('is %s', (_case, lastSelectedAccountUuid, environment, expected) => {
    const settings = { lastSelectedAccountUuid };
    const account = initialAccountFor(accounts, settings, { log }, environment);
    expect(account.accountUuid).toBe(expected);
  });
});

describe('the end of the start', () => {
  afterEach(() => {
    vi.useRealTimers();
    for (const window of BrowserWindow.getAllWindows()) window.destroy();
  });

  it.each([
    ['shown already', 10_000, 'shown'],
    ['shown after 5 s', 15_000, 'shown'],
    ['never shown', 70_000, 'fallback'],
    ['missing', 70_000, 'fallback'],
  ])('with a window that is %s', async (state, settledAt, reason) => {
    vi.useFakeTimers();
    const window =
      state === 'missing' ? null : new BrowserWindow({ show: state === 'shown already' });
    let settled: string | undefined;
    void whenStartupSettles(() => window).then((outcome) => (settled = outcome));
    if (state === 'shown after 5 s') setTimeout(() => window?.show(), 5000);
    await vi.advanceTimersByTimeAsync(settledAt - 1);
    expect(settled).toBeUndefined();
    await vi.advanceTimersByTimeAsync(1);
    expect(settled).toBe(reason);
  });
});
