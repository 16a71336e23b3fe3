import { crc32, deflateSync } from 'node:zlib';
import { zipOf } from './zip';

/* Small documents that real editors and viewers open. */

const XML = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n';
const OPEN_XML = 'http://schemas.openxmlformats.org';
const WORD = 'application/vnd.openxmlformats-officedocument.wordprocessingml';

function escaped(text: string): string {
  return text.replaceAll('&', '&amp;').replaceAll('<', '&lt;');
}

function wordDocument(title: string, paragraphs: string[]): Buffer {
  const paragraph = (text: string, style = ''): string =>
    `<w:p><w:r>${style}<w:t xml:space="preserve">${escaped(text)}</w:t></w:r></w:p>`;
  const heading = paragraph(title, '<w:rPr><w:b/><w:sz w:val="36"/></w:rPr>');
  const body = heading + paragraphs.map((text) => paragraph(text)).join('');
  return zipOf({
    '[Content_Types].xml': `${XML}<Types xmlns="${OPEN_XML}/package/2006/content-types"><Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/><Override PartName="/word/document.xml" ContentType="${WORD}.document.main+xml"/></Types>`,
    '_rels/.rels': `${XML}<Relationships xmlns="${OPEN_XML}/package/2006/relationships"><Relationship Id="rId1" Type="${OPEN_XML}/officeDocument/2006/relationships/officeDocument" Target="word/document.xml"/></Relationships>`,
    'word/document.xml': `${XML}<w:document xmlns:w="${OPEN_XML}/wordprocessingml/2006/main"><w:body>${body}</w:body></w:document>`,
  });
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

/** A picture of soft stripes between two colours, given as red, green and blue. */
function pngImage(
  width: number,
  height: number,
  from: [number, number, number],
  to: [number, number, number],
): Buffer {
  const rows = Buffer.alloc(height * (1 + width * 3));
  for (let y = 0; y < height; y += 1) {
    for (let x = 0; x < width; x += 1) {
      const share = Math.round(((x + y) / (width + height)) * 12) / 12;
      const at = y * (1 + width * 3) + 1 + x * 3;
      from.forEach((value, color) => {
        rows[at + color] = Math.round(value + ((to[color] ?? value) - value) * share);
      });
    }
  }
  const header = Buffer.alloc(13);
  header.writeUInt32BE(width, 0);
  header.writeUInt32BE(height, 4);
  header.set([8, 2], 8);
  const chunk = (type: string, data: Buffer): Buffer => {
    const named = Buffer.concat([Buffer.from(type), data]);
    const length = Buffer.alloc(4);
    length.writeUInt32BE(data.length);
    const check = Buffer.alloc(4);
    check.writeUInt32BE(crc32(named));
    return Buffer.concat([length, named, check]);
  };
  return Buffer.concat([
    Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]),
    chunk('IHDR', header),
    chunk('IDAT', deflateSync(rows)),
    chunk('IEND', Buffer.alloc(0)),
  ]);
}

export interface SampleDocument {
  name: string;
  contentType: string;
  bytes: Buffer;
}

/** Documents for a site's first files. */
export function sampleDocuments(): SampleDocument[] {
  return [
    {
      name: 'Workshop plan.docx',
      contentType: `${WORD}.document`,
      bytes: wordDocument('Workshop plan', [
        'The workshop takes half a day. Six people take part.',
        'Morning: what works well today, and what takes too long.',
        'After the break: three ideas, sketched and compared.',
      ]),
    },
    {
      name: 'Signed offer.pdf',
      contentType: 'application/pdf',
      bytes: pdfDocument('Offer', [
        'Preparation and workshop: 3 days',
        'Valid until the end of June',
      ]),
    },
    {
      name: 'Cover picture.png',
      contentType: 'image/png',
      bytes: pngImage(480, 270, [68, 97, 215], [233, 238, 255]),
    },
  ];
}
