import { LINK_SCHEME } from '@common/document-editor/links';
import type { AppPromptOptions } from '@common/prompt/records';
import { app } from 'electron';

/** The separate app that opened the service's files before this one could; null when there is none. */
export function olderAppName(): string | null {
  // There it never existed.
  if (process.platform === 'linux') return null;
  const name = handlerName();
  return /document\s*editor/i.test(name) && !/desktop/i.test(name) ? name : null;
}

function handlerName(): string {
  try {
    return app.getApplicationNameForProtocol(`${LINK_SCHEME}://`);
  } catch {
    return '';
  }
}

export const takeoverQuestion = (olderApp: string): AppPromptOptions => ({
  icon: 'document',
  title: 'Edit File now opens in Lumivane Desktop',
  body: `The ${olderApp} app is also installed on this computer. You don't need it any more: files you open with Edit File on Lumivane now open here, and each save is uploaded as a new version.`,
  detail: 'If it still has files open, finish those first. Then you can uninstall it.',
  buttons: [
    { label: 'Use Lumivane Desktop', kind: 'primary' },
    { label: 'Not now', kind: 'secondary' },
  ],
  defaultId: 0,
  cancelId: 1,
});
