import type { FormField, FormFile } from '@common/requests/records';
import { randomBytes } from 'node:crypto';

/** A form with files, as the service reads it. */
export function buildMultipartBody({
  fields,
  files,
}: {
  fields: readonly FormField[];
  files: readonly FormFile[];
}): { buffer: Buffer; contentType: string } {
  const boundary = `----LumivaneDesktop${randomBytes(16).toString('hex')}`;
  const parts: Uint8Array[] = [];
  const addLines = (...lines: string[]): void => {
    parts.push(Buffer.from(lines.map((line) => `${line}\r\n`).join('')));
  };

  for (const { name, value } of fields) {
    addLines(`--${boundary}`, disposition(name), '', value);
  }
  for (const { name, filename, type, data } of files) {
    const shownName = inQuotes(filename || 'file');
    const contentType = inOneLine(type) || 'application/octet-stream';
    addLines(
      `--${boundary}`,
      `${disposition(name)}; filename=${shownName}`,
      `Content-Type: ${contentType}`,
      '',
    );
    parts.push(data);
    addLines('');
  }
  addLines(`--${boundary}--`);
  return {
    buffer: Buffer.concat(parts),
    contentType: `multipart/form-data; boundary=${boundary}`,
  };
}

function disposition(name: string): string {
  return `Content-Disposition: form-data; name=${inQuotes(name)}`;
}

function inQuotes(text: string): string {
  return `"${inOneLine(text).replaceAll('"', '')}"`;
}

/** A line break would start a header or a field of its own. */
function inOneLine(text: string): string {
  return text.replace(/[\r\n]/g, '');
}
