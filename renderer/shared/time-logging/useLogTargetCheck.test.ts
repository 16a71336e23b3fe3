import type { TargetIds } from '@common/time-logging/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { ApiError } from '@shared/api/api-error';
import { createTestBridge } from '@shared/testing/bridge';
import { accountRecord, jsonReply } from '@shared/testing/records';
import { flushPromises } from '@vue/test-utils';
import { createPinia, setActivePinia } from 'pinia';
import { beforeEach, expect, it } from 'vitest';
import { ref } from 'vue';
import { useLogTargetCheck } from './useLogTargetCheck';

/** Answers the reads for one task; each task is completed. */
let answers: Map<string, () => void>;
const target = ref<TargetIds | null>(null);

beforeEach(() => {
  answers = new Map();
  target.value = null;
  setActivePinia(createPinia());
  createTestBridge({
    apiRequest: async ({ url }) => {
      const id = new URL(url).searchParams.get('ids') ?? '';
      const earlier = answers.get(id);
      await new Promise<void>((resolve) => answers.set(id, () => (earlier?.(), resolve())));
      return jsonReply({ tasks: id === '7' ? [] : [{ id, status: 'completed' }] });
    },
  });
  useAccountStore().setCurrentAccount(accountRecord('finch'), true);
});

async function choose(taskId: number): Promise<void> {
  target.value = { taskId };
  await flushPromises();
}

it('shows the problem of the task that is chosen now', async () => {
  const { problem, checking, settle } = useLogTargetCheck(() => target.value);
  expect(checking.value).toBe(false);

  await choose(7);
  await choose(8);
  expect(checking.value).toBe(true);
  const settled = settle();
  answers.get('8')?.();
  expect(await settled).toMatchObject({ code: 'task-completed' });
  answers.get('7')?.();
  await flushPromises();
  expect(problem.value?.code).toBe('task-completed');
  expect(checking.value).toBe(false);

  await choose(0);
  expect([problem.value, checking.value]).toEqual([null, false]);
});

it('shows why a log was refused until the target is checked again', async () => {
  const { problem, explainFailure, recheck } = useLogTargetCheck(() => target.value);
  expect(explainFailure(new ApiError('HTTP 500', { status: 500 }), { taskId: 8 })).toBe(false);
  expect(explainFailure(new ApiError('HTTP 403', { status: 403 }), { taskId: 8 })).toBe(true);
  expect(problem.value?.code).toBe('no-permission');
  await recheck();
  expect(problem.value).toBeNull();
});
