export interface ChromiumOptions {
  /** Where Chromium keeps the default session: cookies, local storage, cache. */
  profile: string;
  locale: string;
  userAgent: string;
  headless: boolean;
  scaleFactor?: number;
  /** Host names that lead to a server on this machine, and the key its certificate has. */
  site?: { port: number; keyHash: string; hosts: string[] };
}

const switchedOff = [
  'Translate',
  'MediaRouter',
  'OptimizationHints',
  'CalculateNativeWinOcclusion',
  // One process a page keeps its frames in one DevTools target.
  'IsolateOrigins',
  'site-per-process',
  // Each browser window would start two pages of its own for an address bar that nobody sees.
  'WebUIOmniboxPopup',
  'WebUIOmniboxAimPopup',
  'WebUIOmniboxFullPopup',
  // The local site plays one of the internet, whose pages may open sockets to their own host.
  'LocalNetworkAccessChecks',
  'LocalNetworkAccessChecksWebSockets',
];

/** Where nobody looks there is no graphics card either, and to play one costs more than the pages. */
export const WITHOUT_SCREEN = ['--disable-gpu', '--disable-software-rasterizer'];

export function chromiumArguments(options: ChromiumOptions): string[] {
  const { site } = options;
  return [
    '--remote-debugging-pipe',
    '--remote-debugging-port=0',
    `--user-data-dir=${options.profile}`,
    `--user-agent=${options.userAgent}`,
    `--lang=${options.locale}`,
    `--disable-features=${switchedOff.join(',')}`,
    '--disable-site-isolation-trials',
    '--allow-file-access-from-files',
    '--autoplay-policy=no-user-gesture-required',
    '--disable-popup-blocking',
    '--disable-backgrounding-occluded-windows',
    '--disable-background-networking',
    '--disable-component-update',
    '--disable-default-apps',
    '--disable-extensions',
    '--disable-sync',
    '--disable-hang-monitor',
    '--disable-prompt-on-repost',
    '--disable-session-crashed-bubble',
    // Chromium would try a failed page again by itself; Electron leaves that to the app.
    '--disable-auto-reload',
    // A failed page that is tried again would come back as it was before; Electron asks the server.
    '--disable-back-forward-cache',
    '--disable-dev-shm-usage',
    `--force-device-scale-factor=${options.scaleFactor ?? 1}`,
    // A page that fills the memory crashes before the machine does.
    '--js-flags=--max-old-space-size=2048',
    // A mouse that can hover; without a screen Chromium would say that there is none.
    '--blink-settings=primaryHoverType=2,availableHoverTypes=2,primaryPointerType=4,availablePointerTypes=4,allowScriptsToCloseWindows=true',
    '--mute-audio',
    '--no-default-browser-check',
    '--no-first-run',
    '--password-store=basic',
    '--use-mock-keychain',
    ...(options.headless ? ['--headless=new', ...WITHOUT_SCREEN] : []),
    // Chromium can't start its sandbox as root.
    ...(process.getuid?.() === 0 ? ['--no-sandbox'] : []),
    ...(site
      ? [
          `--host-resolver-rules=${site.hosts.map((host) => `MAP ${host} 127.0.0.1:${site.port}`).join(',')}`,
          `--ignore-certificate-errors-spki-list=${site.keyHash}`,
          // A proxy doesn't know these hosts.
          '--no-proxy-server',
        ]
      : []),
    '--no-startup-window',
  ];
}
