import { vi, type Mock } from 'vitest';
import type { TabWindowParts } from '../parts';
import { addTestTab, createTestParts } from '../testing';

type Context = NonNullable<Parameters<typeof createTestParts>[0]>['context'];

interface TestWindow {
  parts: TabWindowParts;
  /** What the strip was told, each as its channel and payload. */
  told: () => [channel: string, payload: unknown][];
  /** Asked for each page that is made; a test can hold it back or have it fail. */
  beforePage: Mock<(tabId: string) => Promise<void>>;
}

/** The window of the account "acme", whose tabs get pages without a browser. */
export function openTestWindow(context: Context = {}): TestWindow {
  const beforePage = vi.fn(async (_tabId: string) => {});
  const parts = createTestParts({
    context: {
      isTimeAssistantRecording: () => false,
      sessionManager: {
        signInStoredAccount: async () => true,
        stopWatchingForReauthentication() {},
      },
      tabStateManager: { accountIdChanged() {} },
      ...context,
    },
    fakes: {
      tabViews: {
        async createTabBrowserView(tabId, url, accountUuid, { type }) {
          await beforePage(tabId);
          const tab = addTestTab(parts, tabId, {
            url,
            title: `Page of ${tabId}`,
            accountUuid,
            type,
          });
          parts.state.browserViews.delete(tabId);
          return tab;
        },
      },
    },
  });
  parts.state.accountUuid = 'acme';
  const send = vi.spyOn(parts, 'sendToRenderer');
  return { parts, beforePage, told: () => send.mock.calls as [string, unknown][] };
}
