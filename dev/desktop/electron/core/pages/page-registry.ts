import type { WebContents } from './web-contents';

/** Every living page, in the order of its making. */
const pages = new Map<number, WebContents>();
const byTarget = new Map<string, WebContents>();
let lastId = 0;

export const nextPageId = (): number => ++lastId;

const newPageListeners: ((page: WebContents) => void)[] = [];

export function onNewPage(listener: (page: WebContents) => void): void {
  newPageListeners.push(listener);
}

export function addPage(page: WebContents, targetId: Promise<string>): void {
  pages.set(page.id, page);
  for (const listener of newPageListeners) listener(page);
  void targetId.then((id) => {
    if (pages.has(page.id)) byTarget.set(id, page);
  });
}

export function removePage(page: WebContents): void {
  pages.delete(page.id);
  for (const [id, known] of byTarget) if (known === page) byTarget.delete(id);
}

export const allPages = (): WebContents[] => [...pages.values()];

export const pageById = (id: number): WebContents | undefined => pages.get(id);

/** A page's main frame carries its target's id. */
export const pageByTarget = (targetId: string): WebContents | undefined => byTarget.get(targetId);
