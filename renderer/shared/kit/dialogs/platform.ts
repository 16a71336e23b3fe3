/** Whether the page runs on macOS: the page bridge knows; a plain browser is asked for its name. */
export function isMacPlatform(): boolean {
  if (typeof window === 'undefined') return false;
  const platform = window.desktop?.platform;
  return platform ? platform === 'darwin' : /mac/i.test(navigator.platform);
}
