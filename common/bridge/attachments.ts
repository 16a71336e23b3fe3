import type {
  AttachmentUploadResult,
  PastedItem,
  PickedFiles,
  RegisteredFiles,
  UploadProgress,
  UploadRequest,
} from '../attachments/records';
import { endingEvent, request, typed, type LocalFile, type PageTools } from './operation';

/** A larger pasted file is refused, so its content stays in the page. */
const maxPastedBytes = 52_428_800;

async function pastedItem(file: LocalFile, { pathOf }: PageTools): Promise<PastedItem> {
  const path = pathOf(file);
  if (path) return { path };
  const { name, type, size } = file;
  if (size > maxPastedBytes) return { name, type, size };
  return { name, type, bytes: new Uint8Array(await file.arrayBuffer()) };
}

/** Files that a page registers, and their uploads to the service's storage. */
export const attachments = {
  pickAttachments: request('attachments:pick', typed<() => PickedFiles>()),
  addDroppedAttachments: request(
    'attachments:add-dropped',
    typed<(paths: string[]) => RegisteredFiles>(),
    ([files]: [files: readonly LocalFile[]], { pathOf }) => [
      Array.from(files, pathOf).filter((path) => path !== null),
    ],
  ),
  addPastedAttachments: request(
    'attachments:add-pasted',
    typed<(pasted: { items: PastedItem[] }) => RegisteredFiles>(),
    async ([files]: [files: readonly LocalFile[]], tools) => [
      { items: await Promise.all(Array.from(files, (file) => pastedItem(file, tools))) },
    ],
  ),
  uploadAttachment: request(
    'attachments:upload',
    typed<(upload: UploadRequest) => AttachmentUploadResult>(),
    ([{ token, url }]: [upload: UploadRequest]) => [{ token, url }],
  ),
  cancelAttachmentUpload: request('attachments:cancel', typed<(token: string) => boolean>()),
  releaseAttachments: request('attachments:release', typed<(tokens: string[]) => boolean>()),
  onAttachmentProgress: endingEvent('attachments:progress', typed<UploadProgress>()),
};
