import { expect, it } from 'vitest';
import { siteAIDecision } from './site-decision';

const now = Date.parse('2027-01-10T12:00:00Z');
const minutes = (count: number) => new Date(now + count * 60_000).toISOString();

const site = (ai: unknown) => ({ account: { ai } });
const allowing = site({ enabled: true, features: { comment_assistant: { enabled: true } } });
const client = (more = {}) => ({ person: { 'user-type': 'account', isClientUser: true, ...more } });
const clientFeature = (more = {}) => ({ features: [{ key: 'clientusers', ...more }] });

it.each([
  ['an unreadable account', { account: null }, null, 'account-unread'],
  ['no AI settings', { account: { account: {} } }, null, 'no-ai-settings'],
  ['AI switched off', { account: site({ enabled: false }) }, false, 'site-ai-off'],
  ['writing switched off', { account: site({ enabled: true }) }, false, 'text-editor-off'],
  [
    'another kind of user',
    { me: { person: { 'user-type': 'contact' } } },
    false,
    'not-account-user',
  ],
  ['a person without a kind', { me: { person: {} } }, true, null],
  ['no profile', { me: null }, true, null],
  ['a client, where none are kept out', { me: client() }, true, null],
  ['a client', { me: client(), features: clientFeature() }, false, 'client-user'],
  [
    'a client whose feature begins in 4 minutes',
    { me: client(), features: clientFeature({ startAt: minutes(4) }) },
    false,
    'client-user',
  ],
  [
    'a client whose feature ended 6 minutes ago',
    { me: client(), features: clientFeature({ endAt: minutes(-6) }) },
    true,
    null,
  ],
  [
    'a client outside the company it is for',
    { me: client(), features: clientFeature({ scope: 'ownercompany' }) },
    true,
    null,
  ],
  [
    'a client within it',
    { me: client({ 'in-owner-company': '1' }), features: clientFeature({ scope: 'ownercompany' }) },
    false,
    'client-user',
  ],
  [
    'a feature with an unreadable date',
    { me: client(), features: clientFeature({ startAt: 'soon' }) },
    true,
    null,
  ],
])('decides for %s', (_who, replies, allowed, reason) => {
  const given = { account: allowing, me: null, features: null, now, ...replies };
  expect(siteAIDecision(given)).toEqual({ allowed, reason });
});
