import type { ExternalLinkTarget } from '@common/settings/records';
import { shell } from 'electron';
import { expect, it, vi } from 'vitest';
import { createTestParts } from '../testing';

const SITE = 'https://acme.lumivane.example/';

it.each<[ExternalLinkTarget, string, 'tab' | 'browser' | 'nowhere']>([
  ['browser', 'https://partner.example/', 'browser'],
  ['tab', 'https://partner.example/', 'tab'],
  ['tab', 'https://acme.okta.com/', 'browser'],
  ['tab', 'mailto:a@b.example', 'browser'],
  ['tab', 'file:///etc/passwd', 'nowhere'],
])('with links set to open in a %s, %s opens in a %s', (target, url, place) => {
  const openExternal = vi.spyOn(shell, 'openExternal').mockResolvedValue();
  const parts = createTestParts();
  parts.state.externalLinkTarget = target;
  const send = vi.spyOn(parts, 'sendToRenderer');
  parts.links.openExternalUrl(url, SITE);

  const tab = ['tab-new-window', { url, type: 'external' }];
  expect(send.mock.calls).toEqual(place === 'tab' ? [tab] : []);
  expect(openExternal.mock.calls).toEqual(place === 'browser' ? [[url]] : []);
  openExternal.mockRestore();
});
