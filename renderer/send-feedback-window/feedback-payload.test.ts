import { expect, it } from 'vitest';
import { feedbackPayload, userTypeOf } from './feedback-payload';
import { sendErrorText } from './send-error-text';

const written = {
  type: 'Problem' as const,
  subject: ' The timer stops ',
  message: ' It stops\nat noon. ',
  site: 'https://finch.lumivane.example/',
  person: { 'user-type': 'account', administrator: '1' },
  files: ['ref-1'],
};

it('tells the support team who writes, from which app and site', () => {
  const context = {
    version: '3.1.9',
    channel: 'latest',
    osName: 'Linux',
    osVersion: '6.1',
    arch: 'x64',
    apps: { lumivane: true, timer: false, documentEditor: true },
    managed: true,
    runtimeVersion: '45.8.3',
  };
  const { feedback } = feedbackPayload({ ...written, context });
  expect(feedback).toMatchObject({
    summary: 'Lumivane Desktop App: The timer stops',
    buildInfo: 'App/Desktop 3.1.9; Electron 45.8.3; Linux x64',
    pendingFileAttachments: ['ref-1'],
  });
  expect(feedback.message).toBe(`It stops
at noon.

Sent from Lumivane Desktop V3.1.9

---

App: Lumivane Desktop 3.1.9 (production)
OS: Linux 6.1 x64
Apps on: Lumivane, Document Editor
Install: Enterprise (managed, no auto-update)
Site: https://finch.lumivane.example
User Type: account (Administrator)
`);
});

it('says what it does not know', () => {
  const { feedback } = feedbackPayload({ ...written, context: {}, person: null, site: '' });
  expect(feedback.buildInfo).toBe('App/Desktop 0.0.0; Electron unknown; unknown');
  expect(feedback.message).toContain(`Sent from Lumivane Desktop Vunknown

---

App: Lumivane Desktop unknown (unknown)
OS: unknown
Apps on: none
`);
});

it.each([
  [{ 'site-owner': '1', administrator: true }, 'Site Owner'],
  [{ 'in-owner-company': '0', administrator: true }, 'Client User'],
  [{ 'user-type': '', administrator: '1' }, '(Administrator)'],
  [{ 'user-type': ' account ', administrator: false }, 'account'],
  [null, ''],
])('calls %o "%s"', (person, type) => expect(userTypeOf(person)).toBe(type));

it.each([
  [{ notSent: true }, "Couldn't send"],
  [{ maybeSaved: true, timedOut: true }, 'it may have'],
  [{ status: 502 }, 'it may have'],
  [{ status: 401 }, 'Sign in again'],
  [{ status: 422 }, '(error 422)'],
  [{}, "Couldn't send"],
])('tells of %o what the person can do', (failure, words) =>
  expect(sendErrorText(failure)).toContain(words),
);
