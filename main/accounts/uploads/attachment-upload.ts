import type {
  AttachmentUploadResult,
  RegisteredFiles,
  UploadProgress,
} from '@common/attachments/records';
import { log } from '@main/shared/logger';
import { Slots } from '@main/shared/queues/slots';
import { isTypeName } from './file-types';
import {
  FileRegistry,
  type Owner,
  type PastedContent,
  type Registration,
} from './registered-files';
import { sendFile } from './send-file';
import { checkUploadUrl, uploadHeaders, uploadTimeoutMs } from './upload-address';
import { failure } from './upload-results';

/** Files this large or larger upload one at a time. */
const LARGE_FILE_BYTES = 52_428_800;

interface Upload {
  token: string;
  /** The presigned storage address. */
  url: string;
  /** Used in place of the file's own type where the address leaves it open. */
  contentType?: string | null;
}

interface UploadOptions {
  onProgress?(progress: UploadProgress): void;
  timeoutMs?: number | null;
  /** How long the line may be dead while there are bytes left to send. */
  stallMs?: number;
}

/**
 * Owns the files that pages and the document editor register for upload, and the uploads under way.
 * Every failure is a result with a sentence for the user.
 */
class AttachmentUpload {
  private readonly registry = new FileRegistry();
  private readonly running = new Map<string, AbortController>();
  private readonly bigFiles = new Slots(1);

  registerPaths(
    owner: Owner,
    paths: readonly string[],
    options?: { allowEmpty?: boolean },
  ): Promise<RegisteredFiles> {
    return this.registry.addPaths(owner, paths, options);
  }

  registerPastedFiles(owner: Owner, items: readonly PastedContent[]): RegisteredFiles {
    return this.registry.addPasted(owner, items);
  }

  tokensOf(owner: Owner): string[] {
    return this.registry.tokensOf(owner);
  }

  /** The token stays after the upload, so that a failed one can be tried again. */
  async uploadToken(
    owner: Owner,
    upload: Upload,
    options: UploadOptions = {},
  ): Promise<AttachmentUploadResult> {
    const file = this.registry.find(owner, upload.token);
    if (!file) return failure('unknown-token');
    if (this.running.has(file.token)) return failure('busy');
    const check = checkUploadUrl(upload.url);
    if (!check.ok) {
      const { reason, host } = check;
      log('WARN', 'AttachmentUpload', 'Refused an upload URL', { reason, host });
      return failure('refused-url');
    }

    const control = new AbortController();
    this.running.set(file.token, control);
    let leaveSlot: (() => void) | null = null;
    try {
      if (file.size >= LARGE_FILE_BYTES) {
        leaveSlot = await this.bigFiles.enter(control.signal);
        if (!leaveSlot) return failure('cancelled');
      }
      return await this.send(file, { ...upload, ...options, host: check.host, control });
    } finally {
      this.running.delete(file.token);
      leaveSlot?.();
    }
  }

  /** Answers whether an upload was under way. */
  cancelUpload(owner: Owner, token: string): boolean {
    const control = this.registry.find(owner, token) && this.running.get(token);
    control?.abort();
    return control !== undefined;
  }

  releaseTokens(owner: Owner, tokens: readonly string[]): void {
    for (const token of tokens) {
      if (!this.registry.find(owner, token)) continue;
      this.running.get(token)?.abort();
      this.registry.forget(token);
    }
  }

  private send(
    file: Registration,
    upload: Upload & UploadOptions & { host: string; control: AbortController },
  ): Promise<AttachmentUploadResult> {
    const { url, host, contentType, onProgress, control } = upload;
    const { token, size: total } = file;
    return sendFile(file, {
      url,
      host,
      headers: uploadHeaders(url, file.type, isTypeName(contentType) ? contentType : null),
      timeoutMs: upload.timeoutMs ?? uploadTimeoutMs(total),
      stallMs: upload.stallMs,
      signal: control.signal,
      onProgress: (loaded) => onProgress?.({ token, loaded, total }),
    });
  }
}

export const attachmentUpload = new AttachmentUpload();
