import { log } from '@main/shared/logger';
import type { DocumentEditorServiceFace } from '@main/shell/services';

/** Where a link was clicked: outside the app, or in a tab of an account. */
export interface LinkContext {
  origin: 'external' | 'tab';
  accountUuid?: string | null;
  webContentsId?: number;
}

/** Follows a link to a file, once the app has started. */
export function routeDocumentEditorLink(
  service: DocumentEditorServiceFace | null,
  link: string,
  context: LinkContext,
): void {
  service?.openLink(link, context).catch((error: unknown) => {
    log('ERROR', 'DocumentEditor', 'A link could not be opened', { error: String(error) });
  });
}

/** The app opens no files, so it leaves links to them to whichever app the system knows. */
export function registerDocumentEditorProtocol(_options?: { force?: boolean }): boolean {
  return false;
}
