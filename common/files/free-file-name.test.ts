import { expect, it } from 'vitest';
import { freeFileName } from './free-file-name';

it.each([
  ['Plan.pdf', [], 'Plan.pdf'],
  ['Plan.pdf', ['Plan.pdf'], 'Plan (1).pdf'],
  ['Plan.pdf', ['Plan.pdf', 'Plan (1).pdf'], 'Plan (2).pdf'],
  ['README', ['README'], 'README (1)'],
  ['.env', ['.env'], '.env (1)'],
  ['../../.ssh/config', [], 'config'],
  ['C:\\Windows\\notes.txt', [], 'notes.txt'],
  ['a/..', ['Download'], 'Download (1)'],
])('saves "%s" beside %j as "%s"', (suggested, taken, name) => {
  expect(freeFileName(suggested, (candidate) => taken.includes(candidate))).toBe(name);
});
