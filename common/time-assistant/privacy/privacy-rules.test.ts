import { expect, it } from 'vitest';

import { buildPrivacyRules, type JudgedWindow, type PrivacySettings } from './privacy-rules';
import { siteRule } from './site-rule';

const chrome = (title: string, given: JudgedWindow = {}): JudgedWindow => ({
  appName: 'Google Chrome',
  title,
  ...given,
});

it.each<[string, PrivacySettings, JudgedWindow, string | null]>([
  ['an app', { blockedApps: ['Signal'] }, { appName: 'signal' }, 'app'],
  ['an app by its ending', { blockedApps: ['Notes.app'] }, { appName: 'NOTES' }, 'app'],
  [
    'an app by its program',
    { blockedApps: ['winword.exe'] },
    { appName: 'Microsoft Word', processPath: 'C:\\Office\\WINWORD.EXE' },
    'app',
  ],
  [
    'an app by its short name',
    { blockedApps: ['Word'] },
    { appName: 'Microsoft Word', processPath: 'C:\\Office\\WINWORD.EXE' },
    'app',
  ],
  ['no app of a similar name', { blockedApps: ['Sign'] }, { appName: 'Signal' }, null],
  [
    'no app for another one’s first word',
    { blockedApps: ['Code Blocks'] },
    { appName: 'Visual Studio Code' },
    null,
  ],
  ['a site by its name', { blockedSites: ['shop.com'] }, chrome('Cart | Shop'), 'site'],
  ['no part of a word', { blockedSites: ['shop.com'] }, chrome('Photoshop tips'), null],
  ['a site in any script', { blockedSites: ['банк'] }, chrome('Мой Банк'), 'site'],
  ['no part of a word in any script', { blockedSites: ['банк'] }, chrome('Банкет'), null],
  ['a word among others without spaces', { blockedSites: ['银行'] }, chrome('中国银行'), 'site'],
  ['a site among signs', { blockedSites: ['shop.com'] }, chrome('❤️Shop™'), 'site'],
  ['a site with a Turkish İ', { blockedSites: ['iş bankası'] }, chrome('İş Bankası'), 'site'],
  [
    'a site whose title writes "ü" as two letters',
    { blockedSites: ['müller.de'] },
    chrome('Mu\u0308ller'),
    'site',
  ],
  [
    'a site below the blocked one',
    { blockedSites: ['https://www.bank.co.uk/login'] },
    chrome('Welcome', { url: 'https://my.bank.co.uk/accounts' }),
    'site',
  ],
  [
    'no site that only ends alike',
    { blockedSites: ['bank.com'] },
    chrome('Welcome', { url: 'https://notbank.com' }),
    null,
  ],
  ['signs as they stand', { blockedSites: ['C++ (help)'] }, chrome('The C++ (help) page'), 'site'],
  [
    'no other app by its title',
    { blockedSites: ['shop.com'] },
    { appName: 'Word', title: 'Shop' },
    null,
  ],
  [
    'a private window',
    { skipPrivateWindows: true },
    chrome('Bank - Google Chrome (Inkognito)'),
    'private',
  ],
  ['no private window unasked', { blockedSites: ['a.com'] }, chrome('Bank - Incognito'), null],
  ['nothing without rules', { blockedApps: 'Word', skipPrivateWindows: 1 }, { appName: 'w' }, null],
])('blocks %s', (_name, settings, window, reason) => {
  expect(buildPrivacyRules(settings).blockReason(window)).toBe(reason);
});

it.each([
  ['Example.com', 'example.com', ['example.com', 'example']],
  ['https://www.example.co.uk/a?b', 'example.co.uk', ['example.co.uk', 'example']],
  ['docs.example.com', 'docs.example.com', ['docs.example.com']],
  ['ab.com', 'ab.com', ['ab.com']],
  ['https://www.Müller.de/ä', 'xn--mller-kva.de', ['müller.de', 'müller']],
  ['xn--80ab2al.xn--p1ai', 'xn--80ab2al.xn--p1ai', ['банк.рф', 'банк']],
  ['बैंक.भारत', 'xn--i1b2bwdrf.xn--h2brj9c', ['बैंक.भारत', 'बैंक']],
  ['  Online \u200b  Banking ', null, ['online banking']],
  ['https://', null, ['https://']],
])('reads the blocked site "%s"', (entry, host, terms) => {
  expect(siteRule(entry)).toMatchObject({ host, terms });
});

it('has no rule for an empty entry', () => expect(siteRule(' \u200b ')).toBeNull());
