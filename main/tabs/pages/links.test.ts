import type { ExternalLinkTarget } from '@common/settings/records';
import { followTyping } from '@main/shared/typing-rest';
import { app, shell, type WebContents } from 'electron';
import { EventEmitter } from 'node:events';
import { afterEach, expect, it, vi } from 'vitest';
import { createTestParts } from '../testing';

const SITE = 'https://acme.lumivane.example/';

afterEach(() => void vi.useRealTimers());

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

it('lets a page bring something to the front at once for who is in it, else when nobody types', async () => {
  vi.useFakeTimers();
  followTyping();
  const typedIn = new EventEmitter();
  app.emit('web-contents-created', {}, typedIn as WebContents);
  typedIn.emit('before-input-event', {}, { type: 'keyDown' });

  const parts = createTestParts();
  const steps: string[] = [];
  const stepFrom = (name: string, isFocused: boolean): void =>
    parts.links.stepOut({ isFocused: () => isFocused } as WebContents, () => steps.push(name));
  stepFrom('of another account', false);
  parts.state.accountEpoch++;
  stepFrom('out of sight', false);
  stepFrom('in front', true);
  await vi.advanceTimersByTimeAsync(999);
  expect(steps).toEqual(['in front']);
  await vi.advanceTimersByTimeAsync(1);
  expect(steps).toEqual(['in front', 'out of sight']);
});
