import type { Capabilities } from '@common/shell/records';
import type { BrowserWindow } from 'electron';

interface TimeSummaryRequestOptions {
  getCapabilities: () => Pick<Capabilities, 'timerWindow'>;
  ensureTimerWindow: () => Promise<BrowserWindow | null>;
  showTimerWindow: () => void;
  /** Asks the Timer window's page for the summary. */
  announce: (window: BrowserWindow) => void;
}

export type TimeSummaryRequest = ReturnType<typeof createTimeSummaryRequest>;

/** Opens the Timer window on its time summary; a page that still loads asks for it with `take`. */
export function createTimeSummaryRequest({
  getCapabilities,
  ensureTimerWindow,
  showTimerWindow,
  announce,
}: TimeSummaryRequestOptions) {
  let isPending = false;

  return {
    async request(): Promise<void> {
      if (!getCapabilities().timerWindow) return;
      isPending = true;
      const window = await ensureTimerWindow().catch((error: unknown) => {
        isPending = false;
        throw error;
      });
      if (!window || window.isDestroyed()) {
        isPending = false;
        return;
      }
      showTimerWindow();
      announce(window);
    },

    take(): boolean {
      const wasPending = isPending;
      isPending = false;
      return wasPending;
    },
  };
}
