import { isIdSet, type ServiceId } from '@common/service/ids';
import {
  filledCustomFields,
  type CustomFieldEntry,
  type CustomFieldValues,
} from '@common/tasks/custom-field-values';
import { readCustomFields, type CustomFieldDef } from '@common/tasks/custom-fields';
import { ApiError } from '@shared/api/api-error';
import type { AccountClient } from '@shared/api/api-client';
import { createLatestOnly } from '@shared/page/latest-only';
import { useLogger } from '@shared/page/useLogger';
import { onScopeDispose, ref, shallowRef } from 'vue';

const PATH = '/projects/api/v3/customfields.json';
const MOST_PAGES = 20;

interface FieldsAnswer {
  customfields?: unknown[];
  meta?: { page?: { hasMore?: boolean; count?: number } };
}

const keyOf = (accountUuid: string, projectId: ServiceId) => `${accountUuid}:${projectId}`;

/** The custom fields of the project that a task form is for, each project's read once. */
export function useCustomFields() {
  const logger = useLogger();
  const loads = createLatestOnly();
  const known = new Map<string, CustomFieldDef[]>();

  const fields = shallowRef<readonly CustomFieldDef[]>([]);
  const state = ref<'idle' | 'loading' | 'ready' | 'error'>('idle');
  /** The account and project that the fields belong to. */
  let shownKey = '';

  function show(key: string, found: readonly CustomFieldDef[], newState: typeof state.value): void {
    shownKey = key;
    fields.value = found;
    state.value = newState;
  }

  /**
   * Follows the form to another account or project; without either there are no fields. Those that are
   * to be read again (`isKnown` false) stay until the answer is there.
   */
  async function load(
    client: AccountClient | null,
    projectId: ServiceId | null,
    { isKnown = true } = {},
  ): Promise<void> {
    const isLatest = loads.start();
    if (!client || !isIdSet(projectId)) return show('', [], 'idle');
    const key = keyOf(client.account.uuid, projectId);
    const found = isKnown && known.get(key);
    if (found) return show(key, found, 'ready');

    if (isKnown || shownKey !== key) show('', [], 'loading');
    try {
      const read = readCustomFields(await readRows(client, projectId));
      known.set(key, read);
      if (isLatest()) show(key, read, 'ready');
    } catch (error) {
      if (!isLatest()) return;
      if (shownKey !== key) show('', [], 'error');
      void logger.warn('QuickAddTask', "Could not load the project's custom fields", {
        projectId,
        status: error instanceof ApiError ? error.status : undefined,
        error: String(error),
      });
    }
  }

  /** What goes with a task: nothing unless the fields are those of its account and project. */
  function customFieldEntries(
    accountUuid: string,
    projectId: ServiceId | null,
    values: CustomFieldValues,
  ): CustomFieldEntry[] {
    const isOwn = projectId !== null && shownKey === keyOf(accountUuid, projectId);
    return isOwn ? filledCustomFields(fields.value, values) : [];
  }

  onScopeDispose(loads.cancel);

  return { fields, state, load, customFieldEntries };
}

async function readRows(client: AccountClient, projectId: ServiceId): Promise<unknown[]> {
  const rows: unknown[] = [];
  for (let page = 1; page <= MOST_PAGES; page += 1) {
    const query = { projectId: `${projectId}`, entities: 'task', page: `${page}`, pageSize: '50' };
    const { response } = await client.get<FieldsAnswer>(PATH, query, null, false);
    const found = Array.isArray(response?.customfields) ? response.customfields : [];
    rows.push(...found);
    const { hasMore, count = 0 } = response?.meta?.page ?? {};
    if (!found.length || !(hasMore ?? rows.length < count)) break;
  }
  return rows;
}
