import { SHEET_TYPE, spreadsheet, WORD_TYPE, wordDocument } from './office-documents';
import { colorOf, mixed, pngImage } from './png';

export interface SampleDocument {
  contentType: string;
  bytes: Buffer;
}

type Maker = (title: string, lines: string[]) => string | Buffer;

const cells = (lines: string[]): string[][] => lines.map((line) => line.split(' | '));

const text = (_title: string, lines: string[]): string => textOf(lines);

/** [content type, how the file is made from its title and its lines] */
const KINDS: Record<string, [contentType: string, make: Maker]> = {
  docx: [WORD_TYPE, wordDocument],
  xlsx: [SHEET_TYPE, (_title, lines) => spreadsheet(cells(lines))],
  pdf: ['application/pdf', pdfDocument],
  png: ['image/png', picture],
  csv: ['text/csv', (_title, lines) => textOf(cells(lines).map((row) => row.join(',')))],
  md: ['text/markdown', (title, lines) => textOf([`# ${title}`, '', ...lines])],
  txt: ['text/plain', text],
  html: [
    'text/html',
    (title, lines) =>
      textOf([
        '<!doctype html>',
        `<html lang="en"><head><meta charset="utf-8"><title>${title}</title></head>`,
        `<body><h1>${title}</h1>${lines.map((line) => `<p>${line}</p>`).join('')}</body></html>`,
      ]),
  ],
};

/**
 * A small document that real editors and viewers open, of the kind that its name tells. Lines of
 * tables hold their cells between " | ". Kinds that nobody opens here hold plain text.
 */
export function sampleDocument(name: string, lines: string[]): SampleDocument {
  const [, title = name, extension = 'txt'] = /^(.*)\.(\w+)$/.exec(name) ?? [];
  const [contentType, make] = KINDS[extension.toLowerCase()] ?? ['application/octet-stream', text];
  return { contentType, bytes: Buffer.from(make(title, lines)) };
}

function textOf(lines: string[]): string {
  return `${lines.join('\n')}\n`;
}

export function pdfDocument(title: string, lines: string[]): Buffer {
  const shown = (text: string): string => `(${text.replace(/[\\()]/g, '\\$&')})`;
  const content = [
    `BT /F1 22 Tf 72 760 Td ${shown(title)} Tj ET`,
    ...lines.map((line, index) => `BT /F1 12 Tf 72 ${725 - index * 20} Td ${shown(line)} Tj ET`),
  ].join('\n');
  const objects = [
    '<< /Type /Catalog /Pages 2 0 R >>',
    '<< /Type /Pages /Kids [3 0 R] /Count 1 >>',
    '<< /Type /Page /Parent 2 0 R /MediaBox [0 0 595 842] /Contents 4 0 R ' +
      '/Resources << /Font << /F1 5 0 R >> >> >>',
    `<< /Length ${content.length} >>\nstream\n${content}\nendstream`,
    '<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica >>',
  ];
  let text = '%PDF-1.4\n';
  const offsets = objects.map((object, index) => {
    const offset = text.length;
    text += `${index + 1} 0 obj\n${object}\nendobj\n`;
    return `${String(offset).padStart(10, '0')} 00000 n \n`;
  });
  const count = objects.length + 1;
  const table = `xref\n0 ${count}\n0000000000 65535 f \n${offsets.join('')}`;
  const trailer = `trailer\n<< /Size ${count} /Root 1 0 R >>\nstartxref\n${text.length}\n%%EOF\n`;
  return Buffer.from(text + table + trailer, 'latin1');
}

/** Soft stripes between the two colors that the lines name. */
function picture(_title: string, [from = '#4461d7', to = '#e9eeff']: string[]): Buffer {
  const [width, height] = [320, 180];
  const stripes = Array.from({ length: 13 }, (_, index) =>
    mixed(colorOf(from), colorOf(to), index / 12),
  );
  const lightest = colorOf(to);
  return pngImage(width, height, (x, y) => {
    const stripe = Math.round(((x + y) / (width + height)) * 12);
    return stripes[stripe] ?? lightest;
  });
}
