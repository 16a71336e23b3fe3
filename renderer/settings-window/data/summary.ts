import { counted } from '@common/values/counted';

export function backupContents(counts: {
  accounts: number;
  timers: number;
  files: number;
}): string {
  const { accounts, timers, files } = counts;
  const parts: [number, string][] = [
    [accounts, 'account'],
    [timers, 'timer'],
    [files, 'file'],
  ];
  const named = parts.filter(([count]) => count > 0).map(([count, noun]) => counted(count, noun));
  return named.join(', ') || 'no data';
}

export function clearedText(sessions: number, tabs: number): string {
  const reloaded = tabs > 0 ? ` and reloaded ${counted(tabs, 'tab')}` : '';
  return `Cleared the cache for ${counted(sessions, 'session')}${reloaded}.`;
}
