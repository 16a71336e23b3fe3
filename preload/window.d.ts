import type { PageBridge } from '@common/bridge/page-bridge';

declare global {
  interface Window {
    readonly desktop: PageBridge;
  }
}
