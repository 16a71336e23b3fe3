import { expect, it } from 'vitest';
import {
  cleanDescription,
  isBrowserSignInCallback,
  parseBrowserSignInCallback as parse,
} from './callback';
import { statesEqual } from './secrets';

const STATE = 'a-state_of-the-right-form';
const CODE = 'the.code~8';
const WHOLE = `code=${CODE}&state=${STATE}`;

it.each([
  ['lumivane://auth', true],
  [`LUMIVANE://Auth?${WHOLE}`, true],
  ['lumivane://auth:80/elsewhere', true],
  ['lumivane://authx?code=1', false],
  ['lumivane://document-editor/auth', false],
  ['https://auth/', false],
])('%s is meant for the sign-in: %s', (link, is) => expect(isBrowserSignInCallback(link)).toBe(is));

it.each([
  [`lumivane://auth/?${WHOLE}&more=1`, { kind: 'code', code: CODE, state: STATE }],
  [
    `lumivane://auth?error=access_denied&error_description=No%0A%20thanks&state=${STATE}`,
    { kind: 'error', error: 'access_denied', description: 'No thanks', state: STATE },
  ],
  ['lumivane://auth?error=server_error', { kind: 'error', description: '', state: null }],
  [`lumivane://auth?error=%3Cb%3E&state=${STATE}`, { reason: 'bad error', state: STATE }],
  [`lumivane://auth?code=${CODE}`, { reason: 'no state' }],
  [`lumivane://auth?code=${CODE}&state=short`, { reason: 'bad state', state: null }],
  [`lumivane://auth?state=${STATE}`, { reason: 'no code', state: STATE }],
  [`lumivane://auth?code=a%20code&state=${STATE}`, { reason: 'bad code', state: STATE }],
  [`lumivane://auth?${WHOLE}&state=${STATE}`, { reason: 'repeated state', state: null }],
  [`lumivane://somebody@auth?${WHOLE}`, { reason: 'unexpected authority' }],
  [`lumivane://auth:443?${WHOLE}`, { reason: 'unexpected authority' }],
  [`lumivane://auth/elsewhere?${WHOLE}`, { reason: 'unexpected path' }],
  [`lumivane://auth?${WHOLE}&x=${'x'.repeat(4096)}`, { reason: 'too long' }],
  ['lumivane://edit/file', { reason: 'not a sign-in callback' }],
])('reads %s', (link, callback) => expect(parse(link)).toMatchObject(callback));

it('keeps a description to one line of 200 characters', () => {
  expect(cleanDescription(` a\u0000\u009f \n b `)).toBe('a b');
  expect(cleanDescription('x'.repeat(200))).toHaveLength(200);
  expect(cleanDescription('x'.repeat(201))).toBe(`${'x'.repeat(199)}…`);
});

it('compares states as whole texts', () => {
  expect(statesEqual(STATE, STATE)).toBe(true);
  for (const other of [`${STATE}x`, STATE.toUpperCase(), '', null, undefined]) {
    expect(statesEqual(STATE, other)).toBe(false);
  }
  expect(statesEqual(null, null)).toBe(false);
});
