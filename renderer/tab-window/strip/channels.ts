import type { TabWindowBridge } from '@common/bridge/tab-window-bridge';

/** The message port of the strip's page. */
export type StripChannels = TabWindowBridge['channels'];
