import type { Session, WebPreferences } from 'electron';

/**
 * For pages from outside: ordinary browser pages without privileges. A page that another one opens
 * takes over what isn't stated here.
 */
export function remotePagePreferences(session: Session): WebPreferences {
  return {
    session,
    preload: undefined,
    sandbox: true,
    contextIsolation: true,
    nodeIntegration: false,
    webSecurity: true,
    allowRunningInsecureContent: false,
    webviewTag: false,
    // From its second message box on, a person can silence the page.
    safeDialogs: true,
  };
}
