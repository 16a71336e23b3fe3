/**
 * Every host, address, client id and key that a build of the app is made for. The defaults lie
 * under the reserved domain lumivane.example; keys and ids are empty unless the build names them.
 */
export const BUILD_CONFIG = {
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
  tokenPrefixes: [] as readonly string[],
  /** Client ids of the app at the service's developer portal: 40 hexadecimal digits each. */
  devPortalClientId: '',
  desktopAuthClientId: '',
} as const;

export const CENTRAL_HOSTS: readonly string[] = [
  BUILD_CONFIG.serviceDomain,
  BUILD_CONFIG.centralWebHost,
  BUILD_CONFIG.centralAuthHost,
];
