import type { OverlayName } from '@common/bridge/overlays';
import type { OverlayView } from './overlay-view';
import { vi } from 'vitest';

/*
 * For unit tests of overlays, whose pages don't load there. Import it before what it tests.
 */

const heard = vi.hoisted(() => new Map<string, (event: object, payload?: object) => void>());

vi.mock('@main/shared/registration', async (original) => ({
  ...(await original()),
  listen: (channel: string, listener: () => void) => heard.set(channel, listener),
}));
vi.mock('@main/shared/windows/local-page', async (original) => ({
  ...(await original()),
  localPagePreferences: () => ({}),
  loadLocalPage: async () => {},
}));

/** What a page says, by default the overlay's own. */
export function say(
  { page }: OverlayView,
  channel: string,
  payload?: object,
  sender: object | null = page,
): void {
  heard.get(channel)?.({ sender }, payload);
}

/** What its page is told once it has loaded. */
export function contentOf(overlay: OverlayView, name: OverlayName): unknown {
  if (!overlay.page) throw new Error('The overlay has no page');
  const send = vi.spyOn(overlay.page, 'send');
  say(overlay, `${name}-ready`);
  return send.mock.lastCall?.[1];
}
