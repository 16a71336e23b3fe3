import type { SiteRequest } from '../routes';

export function text(request: SiteRequest, name: string): string {
  return request.url.searchParams.get(name) ?? '';
}

export function isOn(request: SiteRequest, name: string): boolean {
  return ['true', '1'].includes(text(request, name));
}

/** Ids of a comma-joined parameter; undefined when it is missing or empty. */
export function ids(request: SiteRequest, name: string): number[] | undefined {
  const value = text(request, name);
  return value ? value.split(',').map(Number) : undefined;
}

/** Names of a comma-joined parameter. */
export function names(request: SiteRequest, name: string): string[] {
  return text(request, name).split(',').filter(Boolean);
}

export function holdsSearchTerm(request: SiteRequest, value: string): boolean {
  return value.toLowerCase().includes(text(request, 'searchTerm').trim().toLowerCase());
}

/** The record inside a JSON body, such as `timer` of {"timer": {…}}; empty when there is none. */
export function sent(request: SiteRequest, name: string): Record<string, unknown> {
  try {
    const body = JSON.parse(request.body.toString()) as Record<string, unknown> | null;
    const record = body?.[name];
    return typeof record === 'object' && record !== null ? (record as Record<string, unknown>) : {};
  } catch {
    return {};
  }
}

export function textOf(value: unknown): string {
  return typeof value === 'string' ? value : typeof value === 'number' ? String(value) : '';
}

/** An id that was sent; missing, null, 0 and "" mean none. */
export function idOf(value: unknown): number | undefined {
  return Number(value) || undefined;
}

export function idsOf(value: unknown): number[] {
  const list = Array.isArray(value) ? value : textOf(value).split(',');
  return list.map(Number).filter(Boolean);
}
