import { expect, it } from 'vitest';
import { looksLikeFileUrl } from './file-addresses';

it.each([
  ['files/Report.PDF', true],
  ['files/report.pdf.html', false],
  ['files/.pdf', false],
  ['files/pdf', false],
  ['x?action=viewFile', true],
  ['x?download=1', true],
  ['x?download=', true],
  ['x?download=0', false],
  ['x?response-content-disposition=inline', true],
  ['Exports/7', true],
  ['exporter/7', false],
])('%s may be a file: %s', (path, may) => {
  expect(looksLikeFileUrl(`https://acme.lumivane.example/${path}`)).toBe(may);
});
