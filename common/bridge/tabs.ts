import { event, message, request, typed } from './operation';

/** The one channel on which a page may reach the tabbed window's page, and its subscription there. */
export const brandingColor = {
  onBrandingColorUpdated: event('branding-color-updated', typed<string | null>()),
};

const relayedToTabWindow: readonly string[] = [brandingColor.onBrandingColorUpdated.channel];

/** The tabbed window, for every page. */
export const tabs = {
  clearAccountTabState: request('clear-account-tab-state', typed<(accountUuid: string) => void>()),
  sendToTabWindows: message(
    'send-to-tab-windows',
    typed<(relayed: { channel: string; data: unknown }) => void>(),
    ([channel, data]: [channel: string, data: unknown]) =>
      relayedToTabWindow.includes(channel) ? [{ channel, data }] : null,
  ),
};
