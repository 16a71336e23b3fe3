import type { Capabilities } from '@common/shell/records';
import type { TimerStartRequest, TimerStartResult } from '@common/timers/records';
import type { BrowserWindow } from 'electron';

interface TimerStartBrokerOptions {
  getCapabilities: () => Pick<Capabilities, 'timerWindow'>;
  ensureTimerWindow: () => Promise<BrowserWindow | null>;
  showTimerWindow: () => void;
  /** Tells the Timer window that a request waits. */
  announce: (window: BrowserWindow) => void;
  notifyTabWindow: (result: TimerStartResult) => void;
}

type LooseRequest = { accountUuid?: unknown; taskId?: unknown; projectId?: unknown };

export type TimerStartBroker = ReturnType<typeof createTimerStartBroker>;

/** Takes a tab's wish to start a timer to the Timer window, which may have to open first. */
export function createTimerStartBroker({
  getCapabilities,
  ensureTimerWindow,
  showTimerWindow,
  announce,
  notifyTabWindow,
}: TimerStartBrokerOptions) {
  let pending: TimerStartRequest | null = null;

  return {
    /** Whether a Timer window now has the request waiting. */
    async request(request: TimerStartRequest): Promise<boolean> {
      const accepted = getCapabilities().timerWindow ? readRequest(request) : null;
      if (!accepted) return false;
      pending = accepted;
      const window = await ensureTimerWindow().catch((error: unknown) => {
        // A window that opens later must not start a timer that was given up.
        pending = null;
        throw error;
      });
      if (!window || window.isDestroyed()) {
        pending = null;
        return false;
      }
      announce(window);
      return true;
    },

    take(): TimerStartRequest | null {
      const request = pending;
      pending = null;
      return request;
    },

    report(result: TimerStartResult): void {
      if (typeof result?.status !== 'string') return;
      if (result.status === 'exists') showTimerWindow();
      notifyTabWindow(result);
    },
  };
}

function readRequest(request: LooseRequest | null | undefined): TimerStartRequest | null {
  if (!request?.accountUuid) return null;
  const accountUuid = String(request.accountUuid);
  if (request.taskId) return { accountUuid, taskId: String(request.taskId) };
  if (request.projectId) return { accountUuid, projectId: String(request.projectId) };
  return null;
}
