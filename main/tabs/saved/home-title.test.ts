import { expect, it } from 'vitest';
import { homeTitleToSave } from './home-title';

const initialUrl = 'https://acme.lumivane.example/';

it.each([
  ['the root', initialUrl, 'Home - Acme'],
  ['the page that the site goes on to', `${initialUrl}app/home`, 'Home - Acme'],
  ['another page', `${initialUrl}app/people`, 'Before'],
  ['another page of the classic site', `${initialUrl}#/people`, 'Before'],
  ['another site', 'https://partner.example/', 'Before'],
  ['no page yet', '', 'Before'],
])('names Home at %s', (_what, url, expected) => {
  const site = { initialUrl, accountName: 'Acme' };
  const shown = { url, title: 'Home - Acme' };
  expect(homeTitleToSave(shown, 'Before', site)).toBe(expected);
  if (expected === 'Before') expect(homeTitleToSave(shown, undefined, site)).toBe('Acme');
});
