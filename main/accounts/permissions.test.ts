import { app, session, shell, WebContentsView, type Session } from 'electron';
import { expect, it, vi } from 'vitest';
import { limitPermissionsOfAllSessions } from './permissions';

type RequestHandler = NonNullable<Parameters<Session['setPermissionRequestHandler']>[0]>;

it('opens the mail link of an embedded frame by the app’s own road, and no other scheme', () => {
  const openExternal = vi.spyOn(shell, 'openExternal').mockResolvedValue();
  limitPermissionsOfAllSessions(() => false);
  const ofPages = session.fromPartition('frames');
  const handle = vi.spyOn(ofPages, 'setPermissionRequestHandler');
  app.emit('session-created', ofPages);
  const ask = handle.mock.lastCall?.[0] as RequestHandler;

  const answer = vi.fn();
  const { webContents } = new WebContentsView();
  for (const externalURL of ['mailto:a@b.example', 'otherapp:run']) {
    const details = { externalURL, isMainFrame: false, requestingUrl: 'https://a.example/' };
    ask(webContents, 'openExternal', answer, details);
  }
  expect(answer.mock.calls).toEqual([[false], [false]]);
  expect(openExternal.mock.calls).toEqual([['mailto:a@b.example']]);
});
