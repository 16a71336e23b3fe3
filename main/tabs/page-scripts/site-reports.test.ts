import { expect, it, vi } from 'vitest';
import { createTestParts } from '../testing';
import { onSiteReport } from './site-reports';
import { addSiteTab, writeLine } from './testing';

it('hears only what the pages of its own site write, and not too much of it', () => {
  const tab = addSiteTab(createTestParts(), 'tab', 'acme');
  const listener = vi.fn();
  onSiteReport(tab, '__LV__', listener);
  writeLine(tab, '__LV__true');
  writeLine(tab, 'Something else');
  writeLine(tab, `__LV__${'x'.repeat(100_000)}`);
  for (const origin of ['https://beta.example', 'http://acme.example', 'null', '']) {
    writeLine(tab, '__LV__from a frame', origin);
  }
  vi.spyOn(tab.page, 'getURL').mockReturnValue('https://partner.example/connect');
  writeLine(tab, '__LV__from outside');
  writeLine(tab, '__LV__from a frame of the site outside', 'https://acme.example');
  expect(listener.mock.calls).toEqual([['true']]);

  vi.spyOn(tab.page, 'getURL').mockReturnValue('https://acme.example/');
  for (let written = 0; written < 5000; written++) writeLine(tab, '__LV__flood');
  expect(listener.mock.calls.length).toBeLessThan(500);
});
