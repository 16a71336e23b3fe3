/** Nothing is uploaded, so the panel never opens. */
export class DocumentEditorUploadToast {
  destroy(): void {}
  screenUnlocked(): void {}
  closeIfAlone(): void {}
}
