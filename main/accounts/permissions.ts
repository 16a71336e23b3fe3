import { parseAddress } from '@common/sign-in/address';
import { isLumivaneHost } from '@common/sign-in/hosts';
import { openExternalSafe } from '@main/shared/external-links';
import { mayStepOut } from '@main/shared/page-steps';
import { app, type Session } from 'electron';

type PermissionCheck = NonNullable<Parameters<Session['setPermissionCheckHandler']>[0]>;
type Permission = Parameters<PermissionCheck>[1];

/** What any page may do. Electron alone would grant everything to everybody. */
const GRANTED: ReadonlySet<Permission> = new Set<Permission>([
  'clipboard-sanitized-write',
  'fullscreen',
  // Sign-ins and documents that a page embeds keep their own cookies.
  'storage-access',
  'top-level-storage-access',
]);

/**
 * Call it before the first session is used; the default session is one of them. Only the app's own
 * pages and the accounts' sites notify: some of those have a domain of their own, which
 * `isAccountSite` knows.
 */
export function limitPermissionsOfAllSessions(isAccountSite: (address: string) => boolean): void {
  function mayNotify(address: string): boolean {
    const url = parseAddress(address);
    if (!url) return false;
    return url.protocol === 'file:' || isLumivaneHost(url.hostname) || isAccountSite(address);
  }
  const isGranted = (permission: Permission, address: string): boolean =>
    permission === 'notifications' ? mayNotify(address) : GRANTED.has(permission);

  app.on('session-created', (session) => {
    session.setPermissionCheckHandler((_page, permission, origin) => isGranted(permission, origin));
    session.setPermissionRequestHandler((page, permission, answer, details) => {
      answer(isGranted(permission, details.requestingUrl));
      // A link in an embedded frame: other apps are opened by one road only.
      if (permission !== 'openExternal' || !('externalURL' in details)) return;
      if (details.externalURL && mayStepOut(page)) openExternalSafe(details.externalURL, 'frame');
    });
  });
}
