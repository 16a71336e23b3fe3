import type { UploadToastMessage } from '@common/document-editor/records';
import { pageBridge } from '@shared/page/page-bridge';
import { shallowReadonly, shallowRef } from 'vue';

const message = shallowRef<UploadToastMessage>({ rows: [], more: 0 });

/** What the panel has to show. */
export const followedUploads = shallowReadonly(message);

/** Begins with the page: the first message comes while the settings are still being read. */
export function followUploads(): void {
  pageBridge().documentEditor?.onUploadToast((next) => {
    message.value = next;
  });
}
