import type { EventEmitter } from 'node:events';
import { announceChange } from '../../../controls';
import type { PageChannel } from '../channel';
import type { Frames } from './frames';

interface ConsoleArgument {
  type: string;
  subtype?: string;
  value?: unknown;
  unserializableValue?: string;
  description?: string;
  preview?: { properties: { name: string; value?: string }[] };
}

interface ConsoleCall {
  type: string;
  args: ConsoleArgument[];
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

/** The app gets of a record what any text would hold of it. */
const wordOf = ({ type, subtype, ...told }: ConsoleArgument): string =>
  type === 'object' && !subtype
    ? '[object Object]'
    : String(told.value ?? told.unserializableValue ?? told.description ?? type);

/** Who works on the app sees what the record holds. */
function fullWordOf(argument: ConsoleArgument): string {
  const { type, subtype, preview } = argument;
  if (type !== 'object' || subtype || !preview) return wordOf(argument);
  return `{ ${preview.properties.map(({ name, value }) => `${name}: ${value}`).join(', ')} }`;
}

/** Tells the app what a page writes to its console. */
export function listenToConsole(channel: PageChannel, frames: Frames, events: EventEmitter): void {
  channel.on('Runtime.consoleAPICalled', (call: ConsoleCall) => {
    const origin = call.stackTrace?.callFrames[0];
    if (levels[call.type] === 'error') announceError(frames, call.args.map(fullWordOf).join(' '));
    events.emit('console-message', {
      level: levels[call.type] ?? 'info',
      message: call.args.map(wordOf).join(' '),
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
