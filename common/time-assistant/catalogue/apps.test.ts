import { expect, it } from 'vitest';
import { APP_CATEGORY_MAP } from './app-categories';
import {
  BROWSER_APPS,
  categoryLabel,
  categoryVerb,
  classifyAppCategory,
  friendlyAppName,
  isMeetingApp,
  normalizeAppId,
} from './apps';
import { FRIENDLY_NAMES } from './friendly-names';
import { DOMAIN_CATEGORY_MAP } from './site-categories';

it('holds every app and site once', () => {
  const sizes = [APP_CATEGORY_MAP, DOMAIN_CATEGORY_MAP, BROWSER_APPS, FRIENDLY_NAMES];
  expect(sizes.map(({ size }) => size)).toEqual([401, 198, 26, 346]);
});

it.each([
  ['', 'github.com', 'other'],
  ['valueof', null, 'other'],
  ['pgadmin4', null, 'coding'],
  ['winword', null, 'writing'],
  ['safari-technology-preview', null, 'research'],
  ['google-chrome', null, 'browsing'],
  ['google-chrome', 'gist.github.com', 'coding'],
  ['google-chrome', 'unknown.example', 'browsing'],
  ['msedge', 'www.figma.com', 'design'],
  ['chromium', null, 'other'],
])('puts "%s" on %s into %s', (appId, host, category) => {
  expect(classifyAppCategory(appId, host)).toBe(category);
});

it.each([
  ['productivity', 'Productivity', 'Admin work'],
  ['ai', 'AI Assistant', 'AI-assisted work'],
  ['toString', 'Other', 'Working'],
])('has words for the category "%s"', (category, label, verb) => {
  expect([categoryLabel(category), categoryVerb(category)]).toEqual([label, verb]);
});

it('knows meetings by all their names', () => {
  expect(['teams-new', 'ciscospark', 'zoom.us', 'slack'].map(isMeetingApp)).toEqual([
    true,
    true,
    true,
    false,
  ]);
});

it.each([
  ['', 'Unknown', 'unknown'],
  ['Code.exe', 'Visual Studio Code', 'code'],
  ['Code - Insiders', 'VS Code Insiders', 'code---insiders'],
  ['docker-desktop-beta', 'Docker', 'docker-desktop-beta'],
  ['MyCoolApp.exe', 'My Cool App', 'mycoolapp'],
  ['XMLEditor', 'XML Editor', 'xmleditor'],
])('names "%s" as people do', (rawName, name, id) => {
  expect([friendlyAppName(rawName), normalizeAppId(rawName)]).toEqual([name, id]);
});
