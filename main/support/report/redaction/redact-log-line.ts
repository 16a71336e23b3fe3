import { isRecord } from '@common/values/is-record';
import { REDACTED, redactText, type RedactOptions } from './redact-text';
import { redactValue } from './redact-value';
import { isSensitiveKey } from './sensitive-keys';

const LONGEST_LINE = 4000;
/** What follows can't reach the report, unless nearly all of this is taken out. */
const LONGEST_READ = 100_000;

/** A shorter value would take letters out of ordinary words. */
const SHORTEST_INSIDE = 4;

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
  const [, start, component = '', message = '', json] = LOG_LINE.exec(line) ?? [];
  if (start === undefined) return redactText(line, options);
  const data = json === undefined ? undefined : parsed(json);
  const said = redactText(withoutPrivateValues(message, data), options);
  const text = `${start}[${redactText(component, options)}] ${said}`;
  if (json === undefined) return text;
  const shown =
    data === undefined ? redactText(json, options) : JSON.stringify(redactValue(data, options));
  return `${text} | Data: ${shown}`;
}

function parsed(json: string): unknown {
  try {
    return JSON.parse(json) as unknown;
  } catch {
    return undefined;
  }
}

/** A message that repeats what its data holds, as "Starting timer: " does with the timer's name. */
function withoutPrivateValues(message: string, data: unknown): string {
  if (!isRecord(data)) return message;
  let text = message;
  for (const [name, value] of Object.entries(data)) {
    if (typeof value !== 'string' || value === '' || !isSensitiveKey(name)) continue;
    if (value.length >= SHORTEST_INSIDE) text = text.replaceAll(value, REDACTED);
    else if (text.endsWith(`: ${value}`)) text = text.slice(0, -value.length) + REDACTED;
  }
  return text;
}
