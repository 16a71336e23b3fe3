import { pageBridge } from './page-bridge';

/** Styles that differ by platform hang on a class of the body. */
export async function markPlatform(): Promise<void> {
  const platform = await pageBridge()
    .getPlatform?.()
    .catch(() => null);
  if (platform?.isMac) document.body.classList.add('platform-mac');
  else if (platform?.isWindows) document.body.classList.add('platform-windows');
  else if (platform?.isLinux) document.body.classList.add('platform-linux');
}
