import { readSettings } from '../../../settings';

/**
 * Under Wayland an app neither knows nor chooses where its windows lie. Electron uses it where it
 * can, unless its first arguments say otherwise.
 */
export const isWayland = (): boolean =>
  process.platform === 'linux' &&
  readSettings(process.env).wayland === true &&
  !process.argv.includes('--ozone-platform=x11');
