import { expect, it, vi } from 'vitest';
import { addTestTab } from '../testing';
import { openTestWindow } from './testing';

const SITE = 'https://acme.lumivane.example/';

function openTabs() {
  let signIn = (): void => {};
  const watchForReauthentication = vi.fn((_account: unknown, callback: () => void) => {
    signIn = callback;
    return () => {};
  });
  const stopWatchingForReauthentication = vi.fn();
  const { parts, told } = openTestWindow({
    sessionManager: { watchForReauthentication, stopWatchingForReauthentication },
  });
  const reloaded: string[] = [];
  const loaded: string[] = [];
  const open = (tabId: string, path: string, accountUuid = 'acme'): void => {
    const { page } = addTestTab(parts, tabId, { url: `${SITE}${path}`, accountUuid });
    vi.spyOn(page, 'reload').mockImplementation(() => void reloaded.push(tabId));
    vi.spyOn(page, 'loadURL').mockImplementation(async () => void loaded.push(tabId));
  };
  open('task', 'app/tasks/1');
  open('login', 'launchpad/login');
  open('code', 'launchpad/login?code=used-once');
  open('other', 'app/tasks/2', 'beta');
  return { parts, told, signIn: () => signIn(), watchForReauthentication, reloaded, loaded };
}

it('reloads the tabs of an account that signs in again, but none that signs in itself', () => {
  const { parts, told, signIn, watchForReauthentication, reloaded } = openTabs();
  parts.reauthentication.armReauthReload('acme', 'acme.lumivane.example');
  parts.reauthentication.armReauthReload('acme', 'acme.lumivane.example');
  expect(watchForReauthentication).toHaveBeenCalledOnce();
  signIn();
  expect(reloaded).toEqual(['task']);
  expect(told()).toEqual([['websocket-control', 'connect']]);
  parts.reauthentication.armReauthReload('acme', 'acme.lumivane.example');
  expect(watchForReauthentication).toHaveBeenCalledTimes(2);
});

it('watches no longer than the account has site tabs', () => {
  const { parts } = openTabs();
  const stop = parts.context.sessionManager.stopWatchingForReauthentication;
  parts.reauthentication.armReauthReload('acme', 'acme.lumivane.example');
  parts.closing.closeTab('task');
  parts.closing.closeTab('login');
  expect(stop).not.toHaveBeenCalled();
  parts.closing.closeTab('code');
  expect(stop).toHaveBeenCalledWith('acme');
});

it('sends sign-in pages to the site after a sign-in in the browser', () => {
  const { parts, loaded } = openTabs();
  expect(parts.reauthentication.loadAccountTabsAfterSignIn('acme', SITE)).toBe(1);
  expect(loaded).toEqual(['login']);
});
