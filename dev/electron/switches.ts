/** What Electron's program needs besides the app, by the system that it runs on. */
export function electronSwitches(
  platform: NodeJS.Platform,
  environment: Partial<Record<string, string>>,
  isRoot: boolean,
): string[] {
  return [
    // A proxy would look for the local site's names itself.
    '--no-proxy-server',
    // Under Wayland an app can't place its windows or keep them on top.
    ...(platform === 'linux' && environment.DISPLAY ? ['--ozone-platform=x11'] : []),
    // Chromium can't start its sandbox as root.
    ...(isRoot ? ['--no-sandbox'] : []),
  ];
}
