import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';

import type { AccountRecord, NewAccount } from '@common/accounts/records';

import { editAccountCarryingData, resumeAccountIdChanges } from './account-carry-over';
import {
  currentAccountId,
  isValidAccountId,
  noteReplacedAccountId,
} from '@main/shared/account-ids';
import { DataManager } from './data-manager';

it.each([
  ...['a', '9', 'A-b_c', 'com10', 'console', 'x'.repeat(128)].map((id) => ({ id, valid: true })),
  ...['', '-a', '_a', 'a/b', '..', 'a b', 'a\n', 'COM1', 'lpt9', 'Nul', 'x'.repeat(129), 5].map(
    (id) => ({ id, valid: false }),
  ),
])('account id $id: $valid', ({ id, valid }) => {
  expect(isValidAccountId(id)).toBe(valid);
});

it('follows replaced ids to the current one, also when a former id comes back', () => {
  noteReplacedAccountId('A', 'B');
  noteReplacedAccountId('B', 'C');
  expect(['A', 'B', 'C', 'D'].map(currentAccountId)).toEqual(['C', 'C', 'C', 'D']);
  noteReplacedAccountId('C', 'A');
  expect(['A', 'B', 'C'].map(currentAccountId)).toEqual(['A', 'A', 'A']);
});

describe('an account that gets a new id', () => {
  let folder: string;
  let account: AccountRecord;
  let dataManager: DataManager;
  const log = vi.fn();
  const moveAccountEntry = vi.fn();
  const moveAccountNotes = vi.fn();
  const timeAssistantService = { accountUuid: 'old', setAccountUuid: vi.fn() };

  const context = () => ({
    dataManager,
    tabStateManager: { moveAccountEntry },
    moveAccountNotes,
    logger: { log },
    timeAssistantService,
  });

  beforeEach(async () => {
    vi.resetAllMocks();
    folder = await mkdtemp(join(tmpdir(), 'carry-over-'));
    dataManager = new DataManager(folder);
    await dataManager.open();
    // The site's data plays no part here.
    account = await dataManager.addAccount({ uuid: 'old' } as NewAccount);
    await dataManager.addTimer({ _id: '1', uuid: 'old' });
  });
  afterEach(async () => {
    await dataManager.quiesce();
    await rm(folder, { recursive: true, force: true });
  });

  const timersOf = async (uuid: string): Promise<number> =>
    (await dataManager.loadTimers({ uuid })).length;

  it('takes its data along', async () => {
    const edited = await editAccountCarryingData({ _id: account._id, uuid: 'new' }, context());
    expect(edited).toEqual({ ...account, uuid: 'new' });
    expect(moveAccountEntry).toHaveBeenCalledWith('old', 'new');
    expect(moveAccountNotes).toHaveBeenCalledWith('old', 'new');
    expect(timeAssistantService.setAccountUuid).toHaveBeenCalledWith('new');
    expect(await timersOf('new')).toBe(1);
    expect(currentAccountId('old')).toBe('new');
  });

  it('finishes at the next start what was interrupted, every step of it', async () => {
    moveAccountNotes.mockImplementationOnce(() => {
      throw new Error('disk full');
    });
    const edited = await editAccountCarryingData({ _id: account._id, uuid: 'new' }, context());
    expect(edited?.uuidsToCarryFrom).toEqual(['old']);
    expect(await timersOf('new')).toBe(1);
    expect(log).toHaveBeenCalledWith(
      'ERROR',
      'AccountIdChange',
      'Could not carry account data, will retry at next launch',
      { sourceId: 'old', targetId: 'new', stepName: 'notes', error: 'disk full' },
    );

    await dataManager.addTimer({ _id: '2', uuid: 'old' });
    dataManager = new DataManager(folder);
    await dataManager.open();
    await resumeAccountIdChanges(await dataManager.getAccounts(), context());
    expect(moveAccountEntry).toHaveBeenCalledTimes(2);
    expect(moveAccountNotes).toHaveBeenCalledTimes(2);
    expect(await timersOf('new')).toBe(2);
    expect(await dataManager.getAccounts()).toEqual([{ ...account, uuid: 'new' }]);
  });

  it.each([
    { uuid: 'taken', heldByAnother: true },
    { uuid: 'a/b', heldByAnother: false },
  ])('$uuid leaves its data behind when it can not have it', async ({ uuid, heldByAnother }) => {
    await dataManager.addAccount({ uuid: 'taken' } as NewAccount);
    const edited = await editAccountCarryingData({ _id: account._id, uuid }, context());
    expect(edited).toEqual({ ...account, uuid });
    expect(await timersOf('old')).toBe(1);
    expect(log).toHaveBeenCalledWith('WARN', 'AccountIdChange', expect.any(String), {
      from: 'old',
      to: uuid,
      heldByAnother,
    });
  });

  it('carries only from valid ids and forgets the others', async () => {
    const uuidsToCarryFrom = ['../x', 'old', 'new'];
    await dataManager.editAccount({ _id: account._id, uuid: 'new', uuidsToCarryFrom });
    await resumeAccountIdChanges(await dataManager.getAccounts(), context());
    expect(moveAccountEntry.mock.calls).toEqual([['old', 'new']]);
    expect(await dataManager.getAccounts()).toEqual([{ ...account, uuid: 'new' }]);
  });
});
