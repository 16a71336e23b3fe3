import type { Engine } from '../engine';

type RequestHandler = Parameters<Electron.Session['setPermissionRequestHandler']>[0];
type CheckHandler = Parameters<Electron.Session['setPermissionCheckHandler']>[0];

/** Electron's names of the permissions that a page can ask for, and the browser's. */
const permissionNames = {
  notifications: 'notifications',
  'clipboard-sanitized-write': 'clipboard-write',
  'clipboard-read': 'clipboard-read',
  geolocation: 'geolocation',
} as const;

type PermissionName = keyof typeof permissionNames;

/**
 * The browser answers a page by itself, so the app's handlers are asked beforehand: once for each
 * address that a page of the session shows. Without handlers everything is granted.
 */
export class Permissions {
  requestHandler: RequestHandler = null;
  checkHandler: CheckHandler = null;

  async settle(options: {
    engine: Engine;
    context: Promise<string> | undefined;
    page: Electron.WebContents;
    url: string;
  }): Promise<void> {
    const { engine, page, url } = options;
    if (!/^(https?|file):/.test(url)) return;
    const origin = url.startsWith('file:') ? 'file://' : new URL(url).origin;
    const browserContextId = await options.context;
    const answers = Object.entries(permissionNames).map(async ([name, browserName]) => {
      const granted = await this.#isGranted(name as PermissionName, page, origin);
      await engine.browser.send('Browser.setPermission', {
        permission: { name: browserName },
        setting: granted ? 'granted' : 'denied',
        origin,
        browserContextId,
      });
    });
    await Promise.all(answers);
  }

  /** A page leads to another app, by a link to mail for example. */
  mayLeaveApp(
    page: Electron.WebContents,
    details: Electron.OpenExternalPermissionRequest,
  ): Promise<boolean> {
    const ask = this.requestHandler;
    if (!ask) return Promise.resolve(true);
    return new Promise((resolve) => ask(page, 'openExternal', resolve, details));
  }

  #isGranted(name: PermissionName, page: Electron.WebContents, origin: string): Promise<boolean> {
    const requestingUrl = `${origin}/`;
    const details = { isMainFrame: true, requestingUrl, securityOrigin: requestingUrl };
    if (this.checkHandler) {
      return Promise.resolve(this.checkHandler(page, name, requestingUrl, details));
    }
    const ask = this.requestHandler;
    if (!ask) return Promise.resolve(true);
    return new Promise((resolve) => ask(page, name, resolve, details));
  }
}
