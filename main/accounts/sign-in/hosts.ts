import { CENTRAL_HOSTS } from '@common/build-config';
import { isAuthSurfaceUrl } from '@common/sign-in/addresses';
import { parseAddress } from '@common/sign-in/address';
import { isLumivaneHost } from '@common/sign-in/hosts';

/** Every host but the service's central ones; sites may have domains of their own. */
export function isInstallationHost(host: string): boolean {
  return !CENTRAL_HOSTS.includes(host.replace(/^\./, ''));
}

/** Whether somebody on this page is still signing in. Off it lie the sites' own pages. */
export function isSignInSurface(address: string): boolean {
  const host = parseAddress(address)?.hostname;
  return (
    host === undefined ||
    !isLumivaneHost(host) ||
    !isInstallationHost(host) ||
    isAuthSurfaceUrl(address)
  );
}
