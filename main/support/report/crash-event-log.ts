import type { Logger } from '@main/shared/logger';
import type { App, WebContents } from 'electron';

export interface CrashEvent {
  at: string;
  kind: 'render-process-gone' | 'child-process-gone';
  /** Of a page's process; null when it can't be read. */
  webContentsType?: string | null;
  processType?: string;
  serviceName?: string;
  reason: string;
  exitCode: number;
}

const MAX_EVENTS = 50;

function typeOf(page: WebContents): string | null {
  try {
    return page.getType();
  } catch {
    return null;
  }
}

/** What died in this run: pages, and the other processes of the app. */
export function createCrashEventLog() {
  let isAttached = false;
  let events: CrashEvent[] = [];

  function attach(app: App, { log }: Pick<Logger, 'log'>): void {
    if (isAttached) return;
    isAttached = true;

    const add = (message: string, event: Omit<CrashEvent, 'at'>) => {
      const stamped = { at: new Date().toISOString(), ...event };
      events = [...events, stamped].slice(-MAX_EVENTS);
      log('WARN', 'Crash', message, stamped);
    };
    app.on('render-process-gone', (_event, page, { reason, exitCode }) => {
      const webContentsType = typeOf(page);
      add('Render process gone', {
        kind: 'render-process-gone',
        webContentsType,
        reason,
        exitCode,
      });
    });
    app.on('child-process-gone', (_event, { type, serviceName, reason, exitCode }) => {
      const kind = 'child-process-gone';
      add('Child process gone', { kind, processType: type, serviceName, reason, exitCode });
    });
  }

  /** The oldest first. */
  const list = (): CrashEvent[] => events.map((event) => ({ ...event }));

  return { attach, list, MAX_EVENTS };
}

export const crashEventLog = createCrashEventLog();
