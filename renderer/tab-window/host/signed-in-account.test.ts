import type { AccountSite } from '@common/accounts/records';
import type { AppSelection } from '@common/shell/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { createTabWindowTestBridge } from '@shared/testing/bridge';
import { createPinia, setActivePinia } from 'pinia';
import { afterEach, expect, it, vi } from 'vitest';
import { takeSignedInAccount } from './signed-in-account';

afterEach(() => void vi.restoreAllMocks());

const account = { installation: { id: 7 }, user: { id: 3 } } as AccountSite;
const both: AppSelection = { lumivane: true, timer: true, documentEditor: true };

/** Null for flags that can't be read. */
function startPage(flags: object | null) {
  setActivePinia(createPinia());
  const { desktop, sent } = createTabWindowTestBridge();
  const request = vi.spyOn(desktop.channels, 'request').mockImplementation(async () => {
    if (!flags) throw new Error('No answer');
    // Each channel has an answer type of its own; only the flags are read.
    return flags as never;
  });
  return { request, sent, add: vi.spyOn(useAccountStore(), 'add') };
}

it.each<[string, object | null, boolean]>([
  ['differ from the chosen ones', { apps: both, storedApps: { ...both, timer: false } }, true],
  ['are the chosen ones', { apps: both, storedApps: { ...both } }, false],
  ['are not known', {}, false],
  ['can’t be read', null, false],
])('stores the account, and starts anew when the running parts %s', async (_name, flags, isNew) => {
  const { add, request } = startPage(flags);
  add.mockResolvedValue();
  await takeSignedInAccount({ account, accountUuid: 'u' });
  expect(add).toHaveBeenCalledWith({ account, uuid: 'u', legacyUuid: '7_3' });
  expect(request.mock.lastCall).toEqual([isNew ? 'app-relaunch' : 'get-app-flags']);
});

it('stays open for who adds another account, whatever parts are to run from the next start on', async () => {
  const { add, request } = startPage({ apps: both, storedApps: { ...both, timer: false } });
  useAccountStore().accounts = [{ _id: 'a', uuid: 'first', account }];
  add.mockResolvedValue();
  await takeSignedInAccount({ account, accountUuid: 'second' });
  expect(request).not.toHaveBeenCalled();
});

it('says so when the account can’t be stored, until that is dismissed', async () => {
  const { add, sent } = startPage({ apps: both, storedApps: { ...both, timer: false } });
  vi.spyOn(console, 'error').mockImplementation(() => {});
  add.mockRejectedValue(new Error('The disk is full'));
  await takeSignedInAccount({ account, accountUuid: 'u' });
  expect(sent).toEqual([
    {
      channel: 'tab-window-toast',
      args: [
        expect.objectContaining({ variant: 'error', duration: 0, key: 'account-store-failed' }),
      ],
    },
  ]);
});
