import type { EventEmitter } from 'node:events';
import { announceChange } from '../../../controls';
import type { PageChannel } from '../channel';
import type { Frames } from './frames';

interface ConsoleCall {
  type: string;
  args: { type: string; value?: unknown; unserializableValue?: string; description?: string }[];
  executionContextId: number;
  stackTrace?: { callFrames: { url: string; lineNumber: number }[] };
}

interface Thrown {
  exceptionDetails: {
    text: string;
    url?: string;
    lineNumber: number;
    executionContextId?: number;
    exception?: { description?: string };
  };
}

const levels: Record<string, string> = {
  debug: 'debug',
  warning: 'warning',
  error: 'error',
  assert: 'error',
};

/** What went wrong in a page, with the way there, for whoever works on the app. */
export interface PageError {
  /** Address of the page's present document. */
  url: string;
  text: string;
}

const announceError = (frames: Frames, text: string): void =>
  announceChange({ topic: 'page-error', detail: { url: frames.main.url, text } });

/** Tells the app what a page writes to its console. */
export function listenToConsole(channel: PageChannel, frames: Frames, events: EventEmitter): void {
  channel.on('Runtime.consoleAPICalled', (call: ConsoleCall) => {
    const words = call.args.map((arg) =>
      String(arg.value ?? arg.unserializableValue ?? arg.description ?? arg.type),
    );
    const origin = call.stackTrace?.callFrames[0];
    if (levels[call.type] === 'error') announceError(frames, words.join(' '));
    events.emit('console-message', {
      level: levels[call.type] ?? 'info',
      message: words.join(' '),
      sourceId: origin?.url ?? '',
      lineNumber: (origin?.lineNumber ?? 0) + 1,
      frame: frames.ofContext(call.executionContextId),
    });
  });
  channel.on('Runtime.exceptionThrown', ({ exceptionDetails: thrown }: Thrown) => {
    const description = thrown.exception?.description ?? '';
    const [reason = ''] = description.split('\n');
    announceError(frames, `${thrown.text} ${description}`.trim());
    events.emit('console-message', {
      level: 'error',
      message: `${thrown.text} ${reason}`.trim(),
      sourceId: thrown.url ?? '',
      lineNumber: thrown.lineNumber + 1,
      frame: frames.ofContext(thrown.executionContextId),
    });
  });
}
