/**
 * Every host, address, client id and key that a build of the app is made for. Development and tests
 * stand on these, so leave them as they are: `npm run package`, and nothing else, takes the real ones
 * from the JSON file that LUMIVANE_BUILD names. It holds, by the same names, every host and what else
 * differs from here. One that the service doesn't have is given as it stands here; only `analytics` can
 * be left out.
 */
export const BUILD_DEFAULTS = {
  /** The service's domain and its second one for the EU region; sites are subdomains of them. */
  serviceDomain: 'lumivane.example',
  serviceDomainEU: 'eu.lumivane.example',
  /** Hosts that belong to the service as a whole and are never a site. */
  centralWebHost: 'www.lumivane.example',
  centralAuthHost: 'auth.lumivane.example',
  /** Sites sign in through these on their way from an identity provider. */
  signInRelayHosts: ['sso.lumivane.example', 'saml.lumivane.example', 'login.lumivane-id.example'],
  /** Opened when an account names no address of its own. */
  defaultSite: 'https://www.lumivane.example/',
  helpPage: 'https://www.lumivane.example/help/desktop',
  supportSite: 'https://support.lumivane.example',
  /** How the support team knows the program that runs the app. */
  runtimeName: 'Electron',
  /** Object storage that presigned upload addresses must lie on. */
  storageDomain: 'cloud.example',
  /** Holds the update feed and the release history. */
  feedStorage: 'https://downloads.lumivane.example/desktop',
  webFontStyleHost: 'https://fonts.lumivane.example',
  webFontFileHost: 'https://fontfiles.lumivane.example',
  analytics: {
    /** Without an https address no script is loaded. */
    agentAddress: '',
    contentHost: 'https://content.analytics.example',
    dataHost: 'https://data.analytics.example',
    vendorHosts: 'https://*.analytics.example',
  },
  /** Beginnings of the service's API tokens, by which problem reports find and remove them. */
  tokenPrefixes: [] as string[],
  /** Client ids of the app at the service's developer portal: 40 hexadecimal digits each. */
  devPortalClientId: '',
  desktopAuthClientId: '',
};

declare global {
  /** The text of that file. Bundles hold it in place of this name (`scripts/build-app.ts`). */
  var LUMIVANE_BUILD: string | undefined;
}

const own = JSON.parse(globalThis.LUMIVANE_BUILD ?? '{}') as Partial<typeof BUILD_DEFAULTS>;

export const BUILD_CONFIG: Readonly<typeof BUILD_DEFAULTS> = {
  ...BUILD_DEFAULTS,
  ...own,
  analytics: { ...BUILD_DEFAULTS.analytics, ...own.analytics },
};

export const CENTRAL_HOSTS: readonly string[] = [
  BUILD_CONFIG.serviceDomain,
  BUILD_CONFIG.centralWebHost,
  BUILD_CONFIG.centralAuthHost,
];
