import type { AttachmentTransport } from './upload-attachment-item';

/** The uploads of the main process. */
export const desktopTransport: Required<AttachmentTransport> = {
  upload: (request) => window.desktop.uploadAttachment(request),
  cancel: (token) => window.desktop.cancelAttachmentUpload(token),
  release: (tokens) => window.desktop.releaseAttachments(tokens),
};
