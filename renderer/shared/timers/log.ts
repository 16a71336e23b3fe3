import { useLogger } from '@shared/page/useLogger';

const write =
  (level: 'info' | 'warn' | 'error') =>
  (message: string, data: Record<string, unknown> = {}): void =>
    void useLogger()[level]('TimerStore', message, data);

/** The timers' lines in the page's log. */
export const log = { info: write('info'), warn: write('warn'), error: write('error') };
