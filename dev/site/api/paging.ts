import type { SiteRequest } from '../routes';
import { text } from './queries';

interface Page<Row> {
  rows: Row[];
  /** `meta.page` of the newer lists. */
  page: { pageOffset: number; pageSize: number; count?: number; hasMore: boolean };
  /** Headers of the classic lists. */
  headers: { 'X-Page': string; 'X-Pages': string; 'X-Records': string };
}

/** The page that a request asks for, counted from 1. */
export function pageOf<Row>(request: SiteRequest, all: Row[], defaultSize = 50): Page<Row> {
  const number = Math.max(1, Number(text(request, 'page')) || 1);
  const size = Math.max(1, Number(text(request, 'pageSize')) || defaultSize);
  const isCounted = text(request, 'skipCounts') !== 'true';
  return {
    rows: all.slice((number - 1) * size, number * size),
    page: {
      pageOffset: number - 1,
      pageSize: size,
      ...(isCounted && { count: all.length }),
      hasMore: number * size < all.length,
    },
    headers: {
      'X-Page': String(number),
      'X-Pages': String(Math.max(1, Math.ceil(all.length / size))),
      'X-Records': String(all.length),
    },
  };
}

/** Lists for endless scrolling: the cursor tells where to go on, and is empty at the end. */
export function cursorPageOf<Row>(request: SiteRequest, all: Row[]): { rows: Row[]; next: string } {
  const limit = Number(text(request, 'limit')) || Number(text(request, 'pageSize')) || 20;
  const cursor = Buffer.from(text(request, 'cursor'), 'base64url').toString();
  const start = Number(cursor) || 0;
  const end = start + limit;
  return {
    rows: all.slice(start, end),
    next: end < all.length ? Buffer.from(String(end)).toString('base64url') : '',
  };
}
