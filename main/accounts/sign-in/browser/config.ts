import { BUILD_CONFIG } from '@common/build-config';
import { parseWebAddress } from '@common/sign-in/address';

const LAUNCHPAD_ORIGIN = `https://${BUILD_CONFIG.centralWebHost}`;
const PENDING_TTL_MS = 600_000;

export interface BrowserSignInConfig {
  available: boolean;
  unavailableBecause: string | null;
  clientId: string;
  testMode: boolean;
  /** Sites may then be reached over http and at any port. */
  allowHttp: boolean;
  claimScheme: boolean;
  launchpadOrigin: string;
  ttlMs: number;
}

/** What this run can do. Packaged ones take nothing from the environment. */
export function resolveBrowserSignInConfig({
  isPackaged,
  environment,
}: {
  isPackaged: boolean;
  environment: NodeJS.ProcessEnv;
}): BrowserSignInConfig {
  const given = isPackaged ? {} : environment;
  const testMode = given.LV_BROWSER_SIGN_IN_TEST === '1';
  const clientId = given.LV_DESKTOP_AUTH_CLIENT_ID?.trim() || BUILD_CONFIG.desktopAuthClientId;
  const receivesLinks = isPackaged || testMode || given.LV_DOCUMENT_EDITOR_REGISTER_DEV === '1';
  const unavailableBecause = !clientId
    ? 'no client ID'
    : receivesLinks
      ? null
      : 'this run does not receive lumivane:// links';

  const testOrigin = testMode && parseWebAddress(given.LV_BROWSER_SIGN_IN_LAUNCHPAD)?.origin;
  const testTtlMs = testMode ? Number(given.LV_BROWSER_SIGN_IN_TTL_MS) : NaN;
  return {
    available: unavailableBecause === null,
    unavailableBecause,
    clientId,
    testMode,
    allowHttp: testMode,
    claimScheme: !testMode,
    launchpadOrigin: testOrigin || LAUNCHPAD_ORIGIN,
    ttlMs: Number.isFinite(testTtlMs) && testTtlMs > 0 ? testTtlMs : PENDING_TTL_MS,
  };
}
