import { expect, it } from 'vitest';
import { redactLogLine } from './redact-log-line';
import { redactText, serviceTokenRule } from './redact-text';
import { redactValue } from './redact-value';

const JWT = 'eyJhbGciOiJIUzI1NiJ9.eyJzdWIiOiIxMjM0In0.dBjftJeZ4CVP-mB92K27';

it.each([
  ['/home/nora/Work/plan.txt', '~/Work/plan.txt'],
  ['/home/anna/plan.txt, /Users/ben/x', '/home/<user>/plan.txt, /Users/<user>/x'],
  [
    'C:\\Users\\Anna\\x and C:\\\\Users\\\\Anna\\\\x',
    'C:\\Users\\<user>\\x and C:\\\\Users\\\\<user>\\\\x',
  ],
  [`Authorization: Bearer ${JWT}`, 'Authorization: [redacted]'],
  ['cookie="lv-auth=abc; x=1" sent', 'cookie=[redacted] sent'],
  ['with Bearer abcdef123 sent', 'with Bearer [redacted] sent'],
  [`got ${JWT}.`, 'got [redacted].'],
  [
    'https://ann:pw@acme.example/tasks/7?code=8#top',
    'https://[credentials]@acme.example/tasks/7?[redacted]#[redacted]',
  ],
  ['see acme.example/tasks?q=Secret', 'see acme.example/tasks?[redacted]'],
  ['{"title":"Plan \\"B\\"","id":7}', '{"title":"[redacted]","id":7}'],
  ['{"id":7,"title":"cut in the mid', '{"id":7,"title":"[redacted]'],
  [
    '"{\\"userName\\":\\"An\\\\\\"na\\",\\"id\\":7}"',
    '"{\\"userName\\":\\"[redacted]\\",\\"id\\":7}"',
  ],
  ['api_key = "k1", retries: 3', 'api_key = "[redacted]", retries: 3'],
  ['password: "correct horse", then', 'password: "[redacted]", then'],
  ["{ authToken: 'a b', id: 7 }", '{ authToken: [redacted], id: 7 }'],
  ['from anna.smith@acme.example or b%40c.example', 'from [email] or [email]'],
  ['jörg@müller.example', '[email]'],
  ['id 0b5f0c0e-6f5f-4e0f-8c5e-2f1f3a4b5c6d', 'id 0b5f0c0e-6f5f-4e0f-8c5e-2f1f3a4b5c6d'],
  ['key4 a1b2c3d4e5f6a7b8c9d0e1f2a3b4c5d6', 'key4 [redacted]'],
  ['/opt/app1/lib2/node3/modules4/thing5', '/opt/app1/lib2/node3/modules4/thing5'],
])('cleans %s', (text, cleaned) => {
  expect(redactText(text, { homeDir: '/home/nora' })).toBe(cleaned);
});

it('knows the tokens of the service by their beginnings', () => {
  const rule = serviceTokenRule(['lvt']);
  expect(rule('a lvt_v1_abcdefgh1234 b')).toBe('a [redacted] b');
  expect(rule('a lvt_abcdefghijklmn b')).toBe('a lvt_abcdefghijklmn b');
});

it('cleans values by their names, however deep', () => {
  const deep = { a: { b: { c: { d: { e: { f: { g: { h: { i: 1 } } } } } } } } };
  expect(redactValue({ serviceName: 'x', title: '', token: { a: 1 }, count: 3, deep })).toEqual({
    serviceName: '[redacted]',
    title: '',
    token: '[redacted]',
    count: 3,
    deep: { a: { b: { c: { d: { e: { f: { g: '[nested data removed]' } } } } } } },
  });
});

it.each([
  [
    '2027-01-01T10:00:00.000Z [INFO] [Tabs] Opened a@b.example | Data: {"title":"x","n":1}',
    '2027-01-01T10:00:00.000Z [INFO] [Tabs] Opened [email] | Data: {"title":"[redacted]","n":1}',
  ],
  [
    '2027-01-01T10:00:00.000Z [INFO] [Tabs] Opened | Data: title of a@b.example',
    '2027-01-01T10:00:00.000Z [INFO] [Tabs] Opened | Data: title of [email]',
  ],
  [
    '2027-01-01T10:00:00.000Z [INFO] [Timer] Starting timer: Plan B | Data: {"name":"Plan B"}',
    '2027-01-01T10:00:00.000Z [INFO] [Timer] Starting timer: [redacted] | Data: {"name":"[redacted]"}',
  ],
  [
    '2027-01-01T10:00:00.000Z [INFO] [Timer] Adding timer: a | Data: {"name":"a","project":"B"}',
    '2027-01-01T10:00:00.000Z [INFO] [Timer] Adding timer: [redacted] | Data: {"name":"[redacted]","project":"[redacted]"}',
  ],
  ['no record, a@b.example', 'no record, [email]'],
  ['word '.repeat(1000), `${'word '.repeat(800)} [line cut: 1000 more characters]`],
])('cleans a line of the log: %#', (line, cleaned) => {
  expect(redactLogLine(line)).toBe(cleaned);
});
