import { userAgentFor, type UserAgents } from '@common/sign-in/user-agent';
import { app, type WebContents } from 'electron';

const PLATFORM_NAMES: Partial<Record<NodeJS.Platform, string>> = {
  darwin: 'macOS',
  win32: 'Windows',
};

let agents: UserAgents | undefined;

export function getAgents(): UserAgents {
  if (agents) return agents;
  const clean = withoutShellTokens(app.userAgentFallback, app.getName());
  const platform = PLATFORM_NAMES[process.platform] ?? 'Linux';
  agents = { clean, tagged: `${clean} LumivaneDesktop/${app.getVersion()} (${platform})` };
  return agents;
}

/** Takes out the two names that Electron adds to the browser's own text: the app's and its own. */
export function withoutShellTokens(userAgent: string, appName: string): string {
  const names = new Set(['Electron', appName.replace(/\s/g, '')]);
  return userAgent
    .split(/\s+/)
    .filter((token) => !names.has(token.split('/', 1)[0] ?? ''))
    .join(' ');
}

/** The agent of everything that has none of its own. Call it before the first window opens. */
export function install(): void {
  const { tagged } = getAgents();
  if (app.userAgentFallback !== tagged) app.userAgentFallback = tagged;
}

function forUrl(address: string): string {
  return userAgentFor(address, getAgents());
}

export function applyTo(page: WebContents | null | undefined, address: string): void {
  if (!page || page.isDestroyed()) return;
  const wanted = forUrl(address);
  // Setting the same one again would restart a load that is under way.
  if (page.getUserAgent() !== wanted) page.setUserAgent(wanted);
}

/** Keeps the page's agent fit for where it goes. */
export function follow(page: WebContents): void {
  page.on('did-start-navigation', ({ url, isMainFrame, isSameDocument }) => {
    if (isMainFrame && !isSameDocument) applyTo(page, url);
  });
}

/** The same for every window that the page opens, and for theirs. */
export function governPopups(page: WebContents): void {
  page.on('did-create-window', ({ webContents }, { url }) => {
    applyTo(webContents, url);
    follow(webContents);
    governPopups(webContents);
  });
}
