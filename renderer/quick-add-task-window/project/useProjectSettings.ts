import { messageOf } from '@common/errors/message-of';
import type { PickerProject } from '@common/projects/records';
import { pathSegment } from '@common/service/ids';
import { isRecord } from '@common/values/is-record';
import { useAccountStore } from '@shared/accounts/account-store';
import { apiClient } from '@shared/api/api-client';
import { createLatestOnly } from '@shared/page/latest-only';
import { useLogger } from '@shared/page/useLogger';
import { computed, ref, shallowRef, watch } from 'vue';
import { useCustomFields } from '../fields/useCustomFields';
import { readProjectGate } from '../fill/upload-gate';
import { currentClient } from '@shared/accounts/current-client';
import type { TaskForm } from '../form/task-form';
import type { WindowState } from '../form/window-state';
import { isNotifiedByDefault } from './notify-default';

const QUERY = {
  'fields[projects]': 'id,name,notifyTaskAssignee,directFileUploadsEnabled,activePages',
  includeProjectUserInfo: 'true',
};

/** What the chosen project says of new tasks: its custom fields, its files, and who gets a mail. */
export function useProjectSettings(form: TaskForm, state: WindowState) {
  const accounts = useAccountStore();
  const reads = createLatestOnly();
  const customFields = useCustomFields();
  const isReadingSettings = ref(false);
  /** By its name, which the list of projects may lack. */
  const ownProject = shallowRef<PickerProject | null>(null);
  const notifies = ref(false);
  /** The person has decided about the mail. */
  const isNotifyTouched = ref(false);

  const notifyDefault = computed(() =>
    isNotifiedByDefault(form.assignees, notifies.value, accounts.currentAccount?.account.user?.id),
  );

  async function readSettings(projectId: string): Promise<void> {
    const isLatest = reads.start();
    notifies.value = false;
    state.projectGate = null;
    ownProject.value = null;
    isReadingSettings.value = projectId !== '';
    if (!projectId) return;
    try {
      const client = apiClient.forAccount(accounts.currentAccount);
      const path = `/projects/api/v3/projects/${pathSegment(projectId)}.json`;
      const { response } = await client.get<{ project?: unknown }>(path, QUERY, null, false);
      if (!isLatest()) return;
      const project = isRecord(response?.project) ? response.project : {};
      const { name } = project;
      if (typeof name === 'string') ownProject.value = { id: projectId, name, company: null };
      notifies.value = project.notifyTaskAssignee === true;
      state.projectGate = readProjectGate(response, projectId);
    } catch (error) {
      if (!isLatest()) return;
      state.projectGate = false;
      const data = { projectId, error: messageOf(error) };
      void useLogger().warn('QuickAddTask', "Could not read the project's settings", data);
    }
    isReadingSettings.value = false;
  }

  const chosenId = () => (form.taskType === 'project' ? form.projectId : '');

  watch(
    [chosenId, () => accounts.currentAccount?.uuid],
    ([projectId]) => {
      void readSettings(projectId);
      void customFields.load(projectId ? currentClient() : null, projectId);
    },
    { immediate: true },
  );

  watch(notifyDefault, (isOn) => {
    if (!isNotifyTouched.value) form.notify = isOn;
  });

  /** For a project that may have changed its fields since they were read. */
  const readFieldsAgain = () => customFields.load(currentClient(), chosenId(), { isKnown: false });

  function readMissing(): void {
    if (state.projectGate === false) void readSettings(chosenId());
    if (customFields.state.value === 'error') void readFieldsAgain();
  }

  return {
    customFields,
    ownProject,
    isReadingSettings,
    isReading: computed(() => isReadingSettings.value || customFields.state.value === 'loading'),
    readFieldsAgain,
    readMissing,
    notifyDefault,
    isNotifyTouched,
  };
}
