import { isRecord } from '@common/values/is-record';

/** What a project says about files. */
export interface ProjectGate {
  directUploads: boolean;
  /** Its "files" page is on. */
  filesTab: boolean;
  canAddFiles: boolean;
}

export type UploadGate = 'allowed' | 'denied' | 'unknown';

/** Reads the service's answer for a project, which also tells what the person may do there. */
export function readProjectGate(answer: unknown, projectId: string): ProjectGate {
  const { project, meta } = fieldsOf(answer);
  const { directFileUploadsEnabled, activePages, permissions: own } = fieldsOf(project);
  const permissions = fieldsOf(fieldsOf(fieldsOf(meta).permissions)[projectId] ?? own);
  return {
    directUploads: directFileUploadsEnabled === true,
    filesTab: fieldsOf(activePages).files === true,
    canAddFiles: permissions.viewMessagesAndFiles === true && permissions.addFiles === true,
  };
}

/** Whether files may be attached; what isn't known yet is null. */
export function uploadGateState(
  accountAllows: boolean | null,
  projectGate: ProjectGate | false | null,
): UploadGate {
  if (accountAllows === false || projectGate === false) return 'denied';
  if (accountAllows === null || projectGate === null) return 'unknown';
  const { directUploads, filesTab, canAddFiles } = projectGate;
  return directUploads && filesTab && canAddFiles ? 'allowed' : 'denied';
}

const fieldsOf = (value: unknown) => (isRecord(value) ? value : {});
