import { isDocumentEditorLink } from '@common/document-editor/links';
import type { LinkContext } from '@main/document-editor/service/link-context';
import { app } from 'electron';
import { log } from '@main/shared/logger';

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

  /** Every sign-in callback is a link of the app too. */
  const isDocumentLink = (link: string): boolean =>
    isDocumentEditorLink(link) && !isSignInCallback(link);

  function ignoreCallback(when: string): void {
    log('INFO', 'BrowserSignIn', `Sign-in callback ${when} ignored: no sign-in is pending`);
  }

  /** The first link to a document. Between the arguments of a launch stand switches of the engine. */
  const documentLinkIn = (launchArguments: readonly string[]): string | undefined =>
    launchArguments.find(isDocumentLink);

  function takeDocumentLink(launchArguments: readonly string[]): boolean {
    const link = documentLinkIn(launchArguments);
    if (link === undefined) return false;
    route(link, { origin: 'external' });
    return true;
  }

  return {
    documentLinkIn,

    /** What this start was asked to open. A sign-in ended with the app that began it. */
    takeFromLaunch(launchArguments: readonly string[]): void {
      if (launchArguments.some(isSignInCallback)) ignoreCallback('at launch');
      takeDocumentLink(launchArguments);
    },

    /**
     * What the system asks the running app to open: a sign-in callback alone, else the first link to
     * a document. False when there was neither.
     */
    takeFromSystem(launchArguments: readonly string[]): boolean {
      const callback = launchArguments.find(isSignInCallback);
      if (callback === undefined) return takeDocumentLink(launchArguments);
      if (app.isReady()) handleSignInCallback(callback);
      else ignoreCallback('before startup');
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
