import { describe, expect, it } from 'vitest';
import { isIdSet, isSameId, pathSegment, targetKey } from './ids';

describe('ids of the service', () => {
  it.each([
    [7, true],
    ['7', true],
    ['abc', true],
    [0, false],
    ['0', false],
    ['', false],
    [null, false],
    [undefined, false],
  ])('%j is set: %j', (id, set) => expect(isIdSet(id)).toBe(set));

  it('takes a number and its text as one id, but never two missing ones', () => {
    expect(isSameId(12, '12')).toBe(true);
    expect(isSameId(0, 0)).toBe(false);
  });

  it('prefers the task when it names a target', () => {
    expect(targetKey({ taskId: 4, projectId: 9 })).toBe('task:4');
    expect(targetKey({ taskId: 0, projectId: '9' })).toBe('project:9');
    expect(targetKey({})).toBe('');
  });

  it.each([
    [812, '812'],
    ['me@acme.example:a$b&c+d,e;f=g', 'me@acme.example:a$b&c+d,e;f=g'],
    ['a/b?c#d', 'a%2Fb%3Fc%23d'],
    ['%2F', '%252F'],
  ])('writes %j as %s', (id, segment) => expect(pathSegment(id)).toBe(segment));

  it.each(['.', '..'])('refuses %j', (id) => expect(() => pathSegment(id)).toThrow(RangeError));
});
