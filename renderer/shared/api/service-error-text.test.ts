import { expect, it } from 'vitest';
import { serviceErrorText } from './service-error-text';

it.each<[unknown, string]>([
  ['{"errors":[{"title":"Invalid","detail":"Invalid"}]}', 'Invalid'],
  ['{"errors":["A",{"title":"B","detail":"C"}],"MESSAGE":" A ","error":"D"}', 'A; B: C; D'],
  ['<html>Bad gateway</html>', ''],
  ['{"broken', ''],
  ['[]', ''],
  ['x'.repeat(400), ''],
  [JSON.stringify({ message: 'x'.repeat(400) }), `${'x'.repeat(299)}…`],
])('reads the reason in %s', (body, text) => {
  expect(serviceErrorText(body)).toBe(text);
});
