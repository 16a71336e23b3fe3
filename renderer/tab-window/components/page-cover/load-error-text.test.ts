import { expect, it } from 'vitest';
import { tabLoadErrorText } from './load-error-text';

it.each<[number | null, string | null, RegExp, string]>([
  [-105, 'net::ERR_NAME_NOT_RESOLVED', /^Can't reach/, 'ERR_NAME_NOT_RESOLVED (-105)'],
  [-7, null, /too long/, '(-7)'],
  [-131, '', /proxy/, '(-131)'],
  [-202, 'net::ERR_CERT_AUTHORITY_INVALID', /secure/, 'ERR_CERT_AUTHORITY_INVALID (-202)'],
  [-199, 'net::ERR_SSL_PROTOCOL_ERROR', /secure/, 'ERR_SSL_PROTOCOL_ERROR (-199)'],
  [null, 'ERR_CONNECTION_TIMED_OUT', /too long/, 'ERR_CONNECTION_TIMED_OUT'],
  [-300, 'net::ERR_INVALID_URL', /^Couldn't load this tab/, 'ERR_INVALID_URL (-300)'],
  [null, null, /^Couldn't load this tab/, ''],
])('explains %s %s', (code, description, message, detail) => {
  const text = tabLoadErrorText(code, description);
  expect(text.message).toMatch(message);
  expect(text.detail).toBe(detail);
});
