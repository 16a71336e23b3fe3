import { zipOf } from './zip';

/* The smallest files that word processors and spreadsheets open. */

const XML = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n';
const OPEN_XML = 'http://schemas.openxmlformats.org';
const RELATIONSHIPS = `${OPEN_XML}/officeDocument/2006/relationships`;
const FORMATS = 'application/vnd.openxmlformats';

export const WORD_TYPE = `${FORMATS}-officedocument.wordprocessingml.document`;
export const SHEET_TYPE = `${FORMATS}-officedocument.spreadsheetml.sheet`;

/** The list of a package's parts, and the relation that leads to its first one. */
function packageFiles(types: Record<string, string>, main: string): Record<string, string> {
  const overrides = Object.entries(types).map(
    ([part, type]) => `<Override PartName="/${part}" ContentType="${type}+xml"/>`,
  );
  return {
    '[Content_Types].xml': `${XML}<Types xmlns="${OPEN_XML}/package/2006/content-types"><Default Extension="rels" ContentType="${FORMATS}-package.relationships+xml"/>${overrides.join('')}</Types>`,
    '_rels/.rels': relations('officeDocument', main),
  };
}

function relations(type: string, target: string): string {
  return `${XML}<Relationships xmlns="${OPEN_XML}/package/2006/relationships"><Relationship Id="rId1" Type="${RELATIONSHIPS}/${type}" Target="${target}"/></Relationships>`;
}

function escaped(text: string): string {
  return text.replaceAll('&', '&amp;').replaceAll('<', '&lt;');
}

export function wordDocument(title: string, paragraphs: string[]): Buffer {
  const paragraph = (text: string, style = ''): string =>
    `<w:p><w:r>${style}<w:t xml:space="preserve">${escaped(text)}</w:t></w:r></w:p>`;
  const heading = paragraph(title, '<w:rPr><w:b/><w:sz w:val="36"/></w:rPr>');
  const body = heading + paragraphs.map((text) => paragraph(text)).join('');
  return zipOf({
    ...packageFiles({ 'word/document.xml': `${WORD_TYPE}.main` }, 'word/document.xml'),
    'word/document.xml': `${XML}<w:document xmlns:w="${OPEN_XML}/wordprocessingml/2006/main"><w:body>${body}</w:body></w:document>`,
  });
}

/** Cells that read as numbers are numbers. */
export function spreadsheet(rows: string[][]): Buffer {
  const cell = (value: string): string =>
    value !== '' && Number.isFinite(Number(value))
      ? `<c><v>${value}</v></c>`
      : `<c t="inlineStr"><is><t>${escaped(value)}</t></is></c>`;
  const data = rows.map((row) => `<row>${row.map(cell).join('')}</row>`).join('');
  const main = `${OPEN_XML}/spreadsheetml/2006/main`;
  return zipOf({
    ...packageFiles(
      {
        'xl/workbook.xml': `${SHEET_TYPE}.main`,
        'xl/worksheets/sheet1.xml': `${FORMATS}-officedocument.spreadsheetml.worksheet`,
      },
      'xl/workbook.xml',
    ),
    'xl/workbook.xml': `${XML}<workbook xmlns="${main}" xmlns:r="${RELATIONSHIPS}"><sheets><sheet name="Sheet1" sheetId="1" r:id="rId1"/></sheets></workbook>`,
    'xl/_rels/workbook.xml.rels': relations('worksheet', 'worksheets/sheet1.xml'),
    'xl/worksheets/sheet1.xml': `${XML}<worksheet xmlns="${main}"><sheetData>${data}</sheetData></worksheet>`,
  });
}
