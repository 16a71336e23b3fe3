// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { BADGE_COUNT_LISTENER_SCRIPT } from './badge-listener';

it('reports the counts that the page tells', () => {
  const log = vi.spyOn(console, 'log').mockImplementation(() => {});
  const reports = (): unknown[] => log.mock.calls.splice(0).map(([line]) => line);
  const page = window as unknown as { __LV_INBOX_COUNT__: unknown };
  page.__LV_INBOX_COUNT__ = 3;
  window.eval(BADGE_COUNT_LISTENER_SCRIPT);
  window.eval(BADGE_COUNT_LISTENER_SCRIPT);
  expect(reports()).toEqual(['__LV_BADGE_COUNT__:inbox:3']);

  for (const value of ['12', 'abc', 2.5, -1, '1e9', null, 0]) page.__LV_INBOX_COUNT__ = value;
  expect(page.__LV_INBOX_COUNT__).toBe(0);
  expect(reports()).toEqual(['__LV_BADGE_COUNT__:inbox:12', '__LV_BADGE_COUNT__:inbox:0']);

  const tell = (source: Window | null, name: string): boolean =>
    window.dispatchEvent(new MessageEvent('message', { source, data: { name, count: 4 } }));
  tell(window, 'lva:inbox-count-update');
  tell(window, 'another');
  // As a frame inside the page would.
  tell(null, 'lva:inbox-count-update');
  expect(reports()).toEqual(['__LV_BADGE_COUNT__:notifications:4']);
});
