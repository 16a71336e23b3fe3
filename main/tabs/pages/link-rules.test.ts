import { describe, expect, it } from 'vitest';
import {
  destinationOfConnectLink,
  destinationOfNavigation,
  destinationOfRedirect,
  destinationOfWindow,
  mayOpenInTab,
  type Navigation,
  type WindowLink,
} from './link-rules';

const SITE = 'https://acme.lumivane.example/';
const PAGE = `${SITE}app/home`;
const OUTSIDE = 'https://www.partner.example/';
const SIGN_IN = 'https://www.lumivane.example/launchpad/login';
const PROVIDER = 'https://acme.okta.com/app';
const CONNECT = `https://connect.partner.example/oauth/authorize?client_id=1&redirect_uri=${SITE}`;
const SIZED = 'width=500,height=600';
/** Looks like the service's sign-in, and names the site as what follows. */
const IMPOSTOR = `https://www.evil.example/launchpad/login?continue=${SITE}`;

describe('a new window', () => {
  it.each<[string, Partial<WindowLink>, string]>([
    ['without an address', { url: '' }, 'blank-window'],
    ['without an address, from the Time Assistant', { type: 'time-assistant' }, 'nothing'],
    ['on the site', { url: `${SITE}app/tasks/7` }, 'new-tab'],
    ['on the idle page', { url: `${SITE}#/Idle/` }, 'nothing'],
    ['on a subdomain of the site', { url: 'https://x.acme.lumivane.example/' }, 'outside'],
    ['outside', { url: OUTSIDE }, 'outside'],
    ['for mail', { url: 'mailto:a@b.example' }, 'outside'],
    ['with a file', { url: 'file:///etc/passwd' }, 'outside'],
    ['with data that names the site', { url: `data:text/html,${SITE}` }, 'outside'],
    ['for the service’s sign-in', { url: SIGN_IN }, 'sign-in-window'],
    ['for a provider, from the site', { url: PROVIDER }, 'outside'],
    ['for a provider, from a sign-in', { url: PROVIDER, from: SIGN_IN }, 'sign-in-window'],
    ['for a page that looks like it', { url: IMPOSTOR }, 'outside'],
    ['for an integration', { url: CONNECT, features: SIZED }, 'connect-window'],
    ['for an integration, as a tab', { url: CONNECT }, 'outside'],
    ['from a site that nobody knows', { url: SITE, site: null }, 'outside'],
    ['from an external tab, to the site', { type: 'external', url: PAGE }, 'new-tab'],
    ['from an external tab, to a provider', { type: 'external', url: PROVIDER }, 'sign-in-window'],
    [
      'from an external tab, outside',
      { type: 'external', url: CONNECT, features: SIZED },
      'sign-in-window',
    ],
  ])('%s', (_name, fields, destination) => {
    const request = { from: PAGE, site: SITE, type: null, disposition: 'new-window', features: '' };
    expect(destinationOfWindow({ url: '', ...request, ...fields })).toBe(destination);
  });
});

describe('a link in the tab itself', () => {
  const local = 'file:///app/renderer/time-assistant-window/index.html';
  const atPartner = { isConnecting: true, from: CONNECT };

  it.each<[string, Partial<Navigation>, string]>([
    ['on the site', { url: `${SITE}app/tasks` }, 'here'],
    ['outside', { url: OUTSIDE }, 'outside'],
    ['to the sign-in', { url: SIGN_IN }, 'here'],
    ['to a page that looks like it', { url: IMPOSTOR }, 'outside'],
    [
      'to one, from a task opened by a prepared link',
      { url: IMPOSTOR, from: `${SITE}app/tasks/7?continue=${SITE}` },
      'outside',
    ],
    ['to a file', { url: 'file:///etc/passwd' }, 'outside'],
    ['to an integration', { url: CONNECT }, 'connect'],
    ['within an integration', { ...atPartner, url: 'https://partner.example/step' }, 'here'],
    ['from an integration back', { ...atPartner, url: PAGE }, 'here'],
    ['from an integration elsewhere', { ...atPartner, url: 'https://other.example/' }, 'outside'],
    ['from an integration to a file', { ...atPartner, url: 'file:///etc/passwd' }, 'outside'],
    ['of an external tab, outside', { type: 'external', url: OUTSIDE }, 'here'],
    ['of an external tab, to the site', { type: 'external', url: PAGE }, 'new-tab'],
    ['of an external tab, to the sign-in', { type: 'external', url: SIGN_IN }, 'new-tab'],
    ['of an external tab, to a page like it', { type: 'external', url: IMPOSTOR }, 'here'],
    ['of an external tab, to a file', { type: 'external', url: 'file:///etc/passwd' }, 'outside'],
    [
      'of an external tab, on with its own sign-in',
      { type: 'external', from: 'https://partner.example/login', url: PROVIDER },
      'here',
    ],
    ['in the Time Assistant', { type: 'time-assistant', from: local, url: `${local}#day` }, 'here'],
    ['out of the Time Assistant', { type: 'time-assistant', from: local, url: PAGE }, 'outside'],
    [
      'from the Time Assistant to another page of the app',
      { type: 'time-assistant', from: local, url: 'file:///app/renderer/index/index.html' },
      'outside',
    ],
  ])('%s', (_name, fields, destination) => {
    const navigation = { url: '', from: PAGE, site: SITE, type: null, isConnecting: false };
    expect(destinationOfNavigation({ ...navigation, ...fields })).toBe(destination);
  });
});

it.each<[string, string, Partial<Parameters<typeof destinationOfRedirect>[0]>, string]>([
  ['outside', OUTSIDE, {}, 'here'],
  ['to a provider on the way from the site', PROVIDER, {}, 'connect'],
  [
    'from where the site begins to connect',
    CONNECT,
    { from: `${SITE}synthesis/x/oauth` },
    'connect',
  ],
  ['of a frame to a provider', PROVIDER, { isMainFrame: false }, 'outside'],
  ['to a provider on the way from a sign-in', PROVIDER, { from: SIGN_IN }, 'here'],
  ['to a provider on the way from elsewhere', PROVIDER, { from: OUTSIDE }, 'outside'],
  ['within an integration', OUTSIDE, { isConnecting: true }, 'here'],
  ['of the Time Assistant', OUTSIDE, { type: 'time-assistant' }, 'outside'],
])('a redirect %s', (_name, url, fields, destination) => {
  const redirect = { from: PAGE, site: SITE, type: null, isConnecting: false, isMainFrame: true };
  expect(destinationOfRedirect({ url, ...redirect, ...fields })).toBe(destination);
});

it.each([
  ['the site after a click', PAGE, 'foreground-tab', 5000, 'new-tab'],
  ['the site long after a click', PAGE, 'foreground-tab', 5001, 'outside'],
  ['the site in a window', PAGE, 'new-window', 0, 'outside'],
  ['the idle page', `${SITE}app/idle/`, 'foreground-tab', 0, 'nothing'],
  ['another site', OUTSIDE, 'foreground-tab', 0, 'outside'],
])('a link of an integration to %s', (_name, url, disposition, sinceInputMs, destination) => {
  const link = { url, site: SITE, disposition, sinceInputMs };
  expect(destinationOfConnectLink(link)).toBe(destination);
});

it('lets tabs begin with web pages and pictures alone', () => {
  const allowed = [PAGE, 'about:blank', 'data:image/png;base64,AA==', `blob:${SITE}1`];
  const refused = [
    'file:///etc/passwd',
    'blob:file:///1',
    'data:text/html,x',
    'javascript:0',
    'chrome://settings',
    'lumivane://auth',
    '',
  ];
  expect([...allowed, ...refused].filter(mayOpenInTab)).toEqual(allowed);
});
