import { pageBridge } from './page-bridge';

/** Opens the address outside the app; a page in a plain browser opens it itself. */
export function openOutside(address: string): void {
  const { openExternal } = pageBridge();
  if (openExternal) openExternal(address);
  else window.open(address, '_blank', 'noopener');
}
