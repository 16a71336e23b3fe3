import { expect, it } from 'vitest';
import { labelSession, labelWorkBlock, projectInTitle, ticketIdIn } from './activity-labeler';
import { cleanDisplayTitle, extractDomain } from './display-title';
import { isMeetingPage } from './meeting-page';

it.each([
  ['Add login by ann · Pull Request #12 · acme/site', '', 'Add login'],
  ['Login fails · Issue #7 · acme/site', '', 'Login fails'],
  ['acme/site: The site · GitHub', '', 'acme/site: The site'],
  ['[ABC-12] Fix header - Jira', '', 'Fix header'],
  ['abc-12 Fix header - Jira', '', 'abc-12 Fix header'],
  ['Q3 road-map – Team – Notion', '', 'Q3 road — map'],
  ['general | Acme - Slack', 'slack', 'general'],
  ['README.md — api — Visual Studio Code', 'code', 'README.md — api'],
  ['Zoom Meeting', 'zoom', 'Meeting'],
  ['Standup - Zoom', 'zoom', 'Standup'],
  ['Budget 2027 - Google Sheets', 'google-chrome', 'Budget 2027'],
  ['How to - YouTube', '', 'How to'],
  ['', 'zoom', ''],
])('shortens "%s"', (title, appId, shown) => {
  expect(cleanDisplayTitle(title, '', appId)).toBe(shown);
});

it('takes no longer for a title that was made to take long', () => {
  const title = '· Pull Request'.repeat(2000);
  expect(cleanDisplayTitle(title)).toBe(title);
});

it('drops counters and the app’s own name', () => {
  expect(cleanDisplayTitle('(3) Inbox • - My+App', 'My+App')).toBe('Inbox •');
  expect(cleanDisplayTitle(' - My+App', 'My+App')).toBe('- My+App');
});

it('finds hosts in addresses alone', () => {
  expect(['https://a.example/x', 'a.example', 'no:where at all'].map(extractDomain)).toEqual([
    'a.example',
    null,
    '',
  ]);
});

it.each([
  ['See ABC-123 now', 'ABC-123'],
  ['ABC-1234567', null],
  ['fix #12', '#12'],
  ['fix #1', null],
  ['sc-1234', 'sc-1234'],
])('reads the ticket of "%s"', (title, ticket) => {
  expect(ticketIdIn(title)).toBe(ticket);
});

it.each([
  ['notes.txt - shop - Cursor', 'cursor', 'shop'],
  ['notes.txt - src/app - Cursor', 'cursor', null],
  ['ann@desk: ~/work/shop', 'iterm2', 'shop'],
  ['/srv/www/shop ', 'kitty', 'shop'],
  ['/shop', 'kitty', null],
  ['notes.txt - shop - Word', 'winword', null],
])('reads the project of "%s"', (title, appId, project) => {
  expect(projectInTitle(title, appId)).toBe(project);
});

const session = (windowTitle: string, minutes: number, appId = 'google-chrome') => ({
  windowTitle,
  appId,
  appName: 'Chrome',
  urlBucket: null,
  startTime: 0,
  endTime: 0,
  duration: minutes * 60_000,
});

it('names a block by what took most of its time', () => {
  const nameOf = (...sessions: ReturnType<typeof session>[]) =>
    labelWorkBlock(sessions, 'google-chrome').label.title;
  expect([
    nameOf(session('ABC-12 Header - Jira', 20), session('News', 80)),
    nameOf(session('ABC-12 Header - Jira', 8), session('News', 92)),
    nameOf(session('code review', 15), session('News', 85)),
    nameOf(session('code review', 14), session('News', 86)),
    nameOf(session('the description of rev…', 50), session('News', 50)),
    nameOf(session('Präsentation für den Kunden', 50)),
  ]).toEqual([
    'Header',
    'Browsing — Chrome',
    'review — Chrome',
    'Browsing — Chrome',
    'Browsing — Chrome',
    'Browsing — Chrome',
  ]);
  expect(labelSession(session('Fix the header', 5)).label).toEqual({
    title: 'fix — Chrome',
    source: 'keyword',
  });
});

it.each([
  ['Meet – abc-defg-hij - Google Chrome', true],
  ['(2) Meet - Weekly — Mozilla Firefox', true],
  ['Roadmap | Microsoft Teams — Mozilla Firefox', true],
  ['Zoom Meeting', true],
  ['kitchen | Whereby', true],
  ['Meet our team - Example - Google Chrome', false],
  ['How to leave a Zoom Meeting early - Google Chrome', false],
])('tells whether "%s" is a meeting', (title, isMeeting) => {
  expect(isMeetingPage(title)).toBe(isMeeting);
});
