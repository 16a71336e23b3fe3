import type { EventEmitter } from 'node:events';
import type { PageChannel } from '../channel';

interface ConsoleCall {
  type: string;
  args: { type: string; value?: unknown; unserializableValue?: string; description?: string }[];
  stackTrace?: { callFrames: { url: string; lineNumber: number }[] };
}

interface Thrown {
  exceptionDetails: {
    text: string;
    url?: string;
    lineNumber: number;
    exception?: { description?: string };
  };
}

const levels: Record<string, string> = {
  debug: 'debug',
  warning: 'warning',
  error: 'error',
  assert: 'error',
};

/** Tells the app what a page writes to its console. */
export function listenToConsole(channel: PageChannel, events: EventEmitter): void {
  const tell = (level: string, message: string, sourceId: string, lineNumber: number): void => {
    events.emit('console-message', { level, message, sourceId, lineNumber });
  };
  channel.on('Runtime.consoleAPICalled', ({ type, args, stackTrace }: ConsoleCall) => {
    const words = args.map((arg) =>
      String(arg.value ?? arg.unserializableValue ?? arg.description ?? arg.type),
    );
    const origin = stackTrace?.callFrames[0];
    const line = (origin?.lineNumber ?? 0) + 1;
    tell(levels[type] ?? 'info', words.join(' '), origin?.url ?? '', line);
  });
  channel.on('Runtime.exceptionThrown', ({ exceptionDetails: thrown }: Thrown) => {
    const [reason = ''] = (thrown.exception?.description ?? '').split('\n');
    tell('error', `${thrown.text} ${reason}`.trim(), thrown.url ?? '', thrown.lineNumber + 1);
  });
}
