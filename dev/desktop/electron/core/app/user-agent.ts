import { devDependencies } from '../../../../../package.json';

/** Electron's, and that of the Chromium which is inside. */
export const versions = { electron: devDependencies.electron, chrome: '150.0.0.0' };

const systems: Record<string, string> = {
  darwin: 'Macintosh; Intel Mac OS X 10_15_7',
  win32: 'Windows NT 10.0; Win64; x64',
  linux: 'X11; Linux x86_64',
};

/** What Electron sends: the browser's own text with the app's and Electron's names in it. */
export function usualUserAgent(appName: string, version: string): string {
  const system = systems[process.platform] ?? systems['linux'];
  const token = `${appName.replace(/\s/g, '')}/${version}`;
  return (
    `Mozilla/5.0 (${system}) AppleWebKit/537.36 (KHTML, like Gecko) ` +
    `${token} Chrome/${versions.chrome} Electron/${versions.electron} Safari/537.36`
  );
}

/** `app.userAgentFallback`, which sessions use until they get one of their own. */
export const userAgent = { fallback: '' };
