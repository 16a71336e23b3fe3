import { messageOf } from '@common/errors/message-of';
import { useLogger } from '@shared/page/useLogger';

type LogLine = [message: string, data: object];

interface LogLines<Result> {
  before?: LogLine;
  after: (result: Result) => LogLine;
  /** The error's text is added. */
  failure: LogLine;
}

/** Makes a call and writes into the page's log how it went. */
export async function recorded<Result>(
  { before, after, failure: [failure, subject] }: LogLines<Result>,
  call: () => Promise<Result>,
): Promise<Result> {
  const { info, error: writeError } = useLogger();
  if (before) void info('TimeLogging', ...before);
  try {
    const result = await call();
    void info('TimeLogging', ...after(result));
    return result;
  } catch (error) {
    void writeError('TimeLogging', failure, { ...subject, error: messageOf(error) });
    throw error;
  }
}
