import type { UploadToastService } from '@main/shell/services';

/** Nothing is uploaded, so the panel never opens. */
export class DocumentEditorUploadToast implements UploadToastService {
  destroy(): void {}
  screenUnlocked(): void {}
  closeIfAlone(): void {}
}
