import { expect, it } from 'vitest';
import { titleToSave, urlToSave } from './live-pages';

const SITE = 'https://acme.lumivane.example';
const TASK = `${SITE}/app/tasks/1`;
const LOGIN = `${SITE}/launchpad/login`;
const OUTSIDE = 'https://id.example/';

it.each([
  ['the page it shows', `${SITE}/app/tasks/2`, TASK, `${SITE}/app/tasks/2`],
  ['the last page while it signs in', LOGIN, TASK, TASK],
  ['nothing of a sign-in alone', LOGIN, '', null],
  ['nothing when both are sign-ins', LOGIN, `${SITE}/logout`, null],
  ['the last page while it is blank', 'about:blank', TASK, TASK],
  ['a blank page alone', 'about:blank', '', 'about:blank'],
  ['the last page while it passes Home', `${SITE}/#/home`, TASK, TASK],
  ['the last page while it is on another site', OUTSIDE, TASK, TASK],
  ['a page of another site alone', OUTSIDE, '', OUTSIDE],
])('saves of a tab %s', (_what, current, saved, url) => {
  const isAway = !current.startsWith(SITE);
  expect(urlToSave({ url: current, isAway }, saved)).toBe(url);
});

it.each([
  ['Fix login - Website', 'Old', 'Fix login - Website'],
  ['New Tab', 'Fix login', 'Fix login'],
  ['', 'Fix login', 'Fix login'],
  ['Home - Acme', 'Fix login', 'Fix login'],
  ['New Tab', 'Home - Acme', 'New Tab'],
  ['Lumivane Veltro', '', 'Lumivane Veltro'],
])('titled %j, saved as %j, is titled %j', (current, saved, title) => {
  expect(titleToSave(current, saved)).toBe(title);
});
