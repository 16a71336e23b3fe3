import type { ProblemReport, ReportFile } from '@common/support/records';
import { collectLogs, type LogExcerpt } from './collect-logs';
import type { CrashEvent } from './crash-event-log';
import { DIAGNOSTIC_SECTIONS, readDiagnostics, type DiagnosticSources } from './diagnostics';
import { privateWordsOf } from './redaction/private-words';
import type { RedactOptions } from './redaction/redact-text';
import { redactValue } from './redaction/redact-value';
import { WHAT_HAPPENED } from './what-happened';

export const NOT_INCLUDED: readonly string[] = [
  'Passwords, tokens, cookies and API keys',
  'Email addresses, names and account addresses',
  'Query strings and fragments of web addresses',
  'Window titles, tab titles and Time Assistant activity',
  'Timelog, task and comment text',
  "Your computer's name and your user name",
];

const CRASH_LINE =
  /render process gone|child process gone|process-gone|unresponsive|crash|\boom\b|out of memory|gpu process/i;
const MOST_CRASH_LINES = 200;

export interface ReportSources extends DiagnosticSources {
  crashEvents(): CrashEvent[];
  homeDir: string;
  /** The computer's own and its user's. */
  computerNames: readonly string[];
  logDir: string | null;
  flushLogs(): void;
  now?: Date;
}

const jsonText = (value: unknown) => `${JSON.stringify(value, null, 2)}\n`;

/** What is private on this computer, whatever it looks like. */
export async function redactOptionsFor({
  getAccounts,
  homeDir,
  computerNames,
}: Pick<ReportSources, 'getAccounts' | 'homeDir' | 'computerNames'>): Promise<RedactOptions> {
  const accounts = await getAccounts().catch(() => []);
  return { homeDir, privateWords: privateWordsOf(accounts, computerNames) };
}

/** Everything that a problem report holds, as texts. Nothing is written or sent. */
export async function buildReport(sources: ReportSources): Promise<ProblemReport> {
  const createdAt = (sources.now ?? new Date()).toISOString();
  const redactOptions = await redactOptionsFor(sources);
  try {
    sources.flushLogs();
  } catch {
    // The report tells what is in the files.
  }
  const [diagnostics, excerpts] = await Promise.all([
    readDiagnostics(sources, redactOptions),
    collectLogs({ logDir: sources.logDir, redactOptions }),
  ]);
  const files = [
    diagnosticsFile({ reportVersion: 1, createdAt, ...diagnostics }),
    crashFile(redactValue(eventsOf(sources), redactOptions), excerpts),
    ...excerpts.map(logFile).reverse(),
  ];
  return {
    createdAt,
    files: [readMeFile(createdAt, files), ...files],
    notIncluded: [...NOT_INCLUDED],
  };
}

function eventsOf({ crashEvents }: ReportSources): CrashEvent[] {
  try {
    return crashEvents();
  } catch {
    return [];
  }
}

function diagnosticsFile(diagnostics: object): ReportFile {
  return {
    path: 'diagnostics.json',
    label: 'Diagnostics',
    description: 'App, system, display, power, graphics and update details',
    items: DIAGNOSTIC_SECTIONS.map(([, description]) => description),
    content: jsonText(diagnostics),
  };
}

function crashFile(thisSession: unknown, excerpts: readonly LogExcerpt[]): ReportFile {
  const fromLogs = excerpts
    .flatMap(({ lines }) => lines.filter((line) => CRASH_LINE.test(line)))
    .slice(0, MOST_CRASH_LINES);
  const events = Array.isArray(thisSession) ? thisSession.length : 0;
  return {
    path: 'crash-events.json',
    label: 'Crash and hang events',
    description: `${events} this session, ${fromLogs.length} in the logs`,
    content: jsonText({ thisSession, fromLogs }),
  };
}

function logFile({ name, truncated, lines }: LogExcerpt): ReportFile {
  const count = `${truncated ? 'last ' : ''}${lines.length}`;
  return {
    path: `logs/${name}`,
    label: `Log: ${name}`,
    description: `The ${count} lines of the app log, redacted`,
    content: lines.length ? `${lines.join('\n')}\n` : '',
  };
}

function readMeFile(createdAt: string, others: readonly ReportFile[]): ReportFile {
  const own = {
    path: 'README.txt',
    label: 'Read me',
    description: 'What this report is and what it leaves out',
  };
  const contents = [own, ...others, WHAT_HAPPENED];
  const lines = [
    'Lumivane Desktop - problem report',
    `Created ${createdAt}`,
    '',
    'This file was made on your computer by Help > Report a Problem. The app did not send it',
    'anywhere. Attach it to a support ticket or an email if you choose to.',
    '',
    'What it contains:',
    ...contents.map(({ path, description }) => `  ${path} - ${description}`),
    '',
    'What it never contains:',
    ...NOT_INCLUDED.map((line) => `  ${line}`),
    '',
    'The log lines were redacted before they were written here: anything that looked like a',
    'token, a password, a cookie or an email address was replaced with [redacted] or [email],',
    'and web addresses lost their query strings.',
  ];
  return { ...own, content: `${lines.join('\n')}\n` };
}
