import type { SiteReply, SiteRoute } from '../../routes';
import { madeUpBytes } from '../../storage/content';
import { pdfDocument } from '../../storage/sample-documents';
import { sendDownload } from '../../storage/send-bytes';
import { page, type Visit } from './visit';

const BIG = 40_000_000;
const PIECE = 100_000;

function big(
  visit: Visit,
  name: string,
  trouble: { pauseMs?: number; cutAfter?: number },
): SiteReply {
  return sendDownload(visit, {
    name,
    contentType: 'application/octet-stream',
    size: BIG,
    validator: `"${name}"`,
    read: madeUpBytes,
    chunk: PIECE,
    ...trouble,
  });
}

/** Downloads of the developer's page, each with a behaviour of its own. */
export const developerFileRoutes: SiteRoute[] = [
  page('/app/developer/files/report.pdf', (visit) => {
    const bytes = pdfDocument('Monthly report', ['12 projects', '318 hours']);
    return sendDownload(visit, {
      name: 'Monthly report – May.pdf',
      contentType: 'application/pdf',
      size: bytes.length,
      validator: '"report"',
      read: (from, to) => bytes.subarray(from, to),
    });
  }),
  page('/app/developer/files/page.html', () => ({
    headers: { 'Content-Type': 'text/html; charset=utf-8' },
    body: '<!doctype html><title>Preview</title><h1>Preview</h1><p>A page, not a file.</p>',
  })),
  page('/app/developer/files/slow.bin', (visit) => big(visit, 'slow.bin', { pauseMs: 50 })),
  page('/app/developer/files/cut.bin', (visit) => big(visit, 'cut.bin', { cutAfter: BIG / 2 })),
  page('/app/developer/files/silent.zip', () => ({ write: () => undefined })),
];
