import { isBrowserSignInCallback } from '@main/accounts/sign-in/browser/callback';
import { expect, it } from 'vitest';
import { createIncomingLinks } from './incoming-links';

const CALLBACK = 'lumivane://auth?code=0123456789&state=abcdefghijklmnop';
const FILE = 'lumivane://document-editor/file/1';
const OTHER_FILE = 'LUMIVANE://document-editor/file/2';

function createLinks() {
  const followed: unknown[][] = [];
  const options = { canOpenDocuments: true };
  const links = createIncomingLinks({
    isSignInCallback: isBrowserSignInCallback,
    handleSignInCallback: (link) => followed.push(['callback', link]),
    canOpenDocuments: () => options.canOpenDocuments,
    routeDocumentLink: (link, { origin }) => followed.push([origin, link]),
  });
  return { links, followed, options };
}

it('takes one link of a launch: a sign-in callback before a link to a file', () => {
  const { links, followed } = createLinks();
  links.releaseWaiting();
  expect(links.takeFromSystem(['app', '--flag', FILE, CALLBACK])).toBe(true);
  expect(links.takeFromSystem(['app', FILE, OTHER_FILE])).toBe(true);
  expect(links.takeFromSystem(['app', '--flag', 'https://acme.lumivane.example/'])).toBe(false);
  expect(followed).toEqual([
    ['callback', CALLBACK],
    ['external', FILE],
  ]);
});

it('keeps links to files until they can be opened, in their order', () => {
  const { links, followed } = createLinks();
  // Nobody waits for a sign-in that began before this start.
  links.takeFromLaunch(['app', CALLBACK, FILE]);
  links.takeFromTab(OTHER_FILE);
  expect(links.hasWaiting()).toBe(true);
  expect(followed).toEqual([]);
  links.releaseWaiting();
  links.takeFromSystem([FILE]);
  expect(followed).toEqual([
    ['external', FILE],
    ['tab', OTHER_FILE],
    ['external', FILE],
  ]);
});

it('lets no tab answer a sign-in, nor open files while that is off', () => {
  const { links, followed, options } = createLinks();
  links.releaseWaiting();
  // Taken care of, so that the tab doesn't open it either.
  expect(links.takeFromTab(CALLBACK)).toBe(true);
  options.canOpenDocuments = false;
  expect(links.takeFromTab(FILE)).toBe(false);
  expect(followed).toEqual([]);
});
