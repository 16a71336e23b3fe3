import { redactText, type RedactOptions } from './redact-text';
import { redactValue } from './redact-value';

const LONGEST_LINE = 4000;
/** What follows can't reach the report, unless nearly all of this is taken out. */
const LONGEST_READ = 100_000;

const LOG_LINE = /^(\S+ \[[A-Z]+\] )\[([^\]]*)\] (.*?)(?: \| Data: (.*))?$/s;

export function redactLogLine(line: string, options: RedactOptions = {}): string {
  const read = line.slice(0, LONGEST_READ);
  const redacted = redactRecord(read, options);
  const cut = redacted.length - LONGEST_LINE;
  if (cut <= 0 && read.length === line.length) return redacted;
  const more = Math.max(cut, 0) + line.length - read.length;
  return `${redacted.slice(0, LONGEST_LINE)} [line cut: ${more} more characters]`;
}

function redactRecord(line: string, options: RedactOptions): string {
  const [, start, component = '', message = '', data] = LOG_LINE.exec(line) ?? [];
  if (start === undefined) return redactText(line, options);
  const text = `${start}[${redactText(component, options)}] ${redactText(message, options)}`;
  return data === undefined ? text : `${text} | Data: ${redactData(data, options)}`;
}

function redactData(data: string, options: RedactOptions): string {
  let value: unknown;
  try {
    value = JSON.parse(data);
  } catch {
    return redactText(data, options);
  }
  return JSON.stringify(redactValue(value, options));
}
