import type { PageBridge } from '@common/bridge/page-bridge';

/**
 * The page bridge for calls that a page can do without: what the bridge lacks, or the whole bridge
 * in a plain browser, is undefined here and skips its call, as in `pageBridge().getAppFlags?.()`.
 */
export function pageBridge(): Partial<PageBridge> {
  return window.desktop ?? {};
}
