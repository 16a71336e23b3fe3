import { isDocumentEditorLink } from '@common/document-editor/links';
import type { LinkContext } from '@main/document-editor/links';
import { app } from 'electron';
import { log } from '../logger';

interface IncomingLinksOptions {
  isSignInCallback: (link: string) => boolean;
  handleSignInCallback: (link: string) => void;
  canOpenDocuments: () => boolean;
  routeDocumentLink: (link: string, context: LinkContext) => void;
}

export type IncomingLinks = ReturnType<typeof createIncomingLinks>;

/** Links of the app's own scheme. Those to documents wait until the app can open them. */
export function createIncomingLinks({
  isSignInCallback,
  handleSignInCallback,
  canOpenDocuments,
  routeDocumentLink,
}: IncomingLinksOptions) {
  let waiting: { link: string; context: LinkContext }[] | null = [];

  function route(link: string, context: LinkContext): void {
    if (waiting) waiting.push({ link, context });
    else routeDocumentLink(link, context);
  }

  function takeCallback(link: string): void {
    if (app.isReady()) handleSignInCallback(link);
    else log('INFO', 'BrowserSignIn', 'Sign-in callback before startup ignored: none is pending');
  }

  return {
    /**
     * Takes what the system was asked to open: a sign-in callback alone, else the first link to a
     * document. False when there was neither. Arguments of a launch come in any order, with switches
     * of the engine between them.
     */
    takeFromSystem(launchArguments: readonly string[]): boolean {
      const callback = launchArguments.find(isSignInCallback);
      if (callback !== undefined) {
        takeCallback(callback);
        return true;
      }
      const link = launchArguments.find(isDocumentEditorLink);
      if (link === undefined) return false;
      route(link, { origin: 'external' });
      return true;
    },

    /** Whether a link clicked in a tab is the app's own, and taken care of. */
    takeFromTab(link: string, context: Partial<LinkContext> = {}): boolean {
      if (isSignInCallback(link)) {
        // Only the user's own browser may answer a sign-in.
        log('WARN', 'BrowserSignIn', 'Sign-in callback from a tab ignored');
        return true;
      }
      if (!isDocumentEditorLink(link) || !canOpenDocuments()) return false;
      route(link, { ...context, origin: 'tab' });
      return true;
    },

    hasWaiting: (): boolean => waiting !== null && waiting.length > 0,

    /** From now on links are routed as they come, after those that waited. */
    releaseWaiting(): void {
      const links = waiting ?? [];
      waiting = null;
      for (const { link, context } of links) routeDocumentLink(link, context);
    },
  };
}
