import { expect, it } from 'vitest';
import { boundsWithoutPanel } from './panel-bounds';

it('gives a window its width back where the person left it', () => {
  const before = { x: 350, y: 20, width: 900, height: 800 };
  const opened = { ...before, x: 70, width: 1180 };
  expect(boundsWithoutPanel({ before, opened }, opened)).toEqual(before);
  const moved = { x: 100, y: 60, width: 1100, height: 700 };
  expect(boundsWithoutPanel({ before, opened }, moved)).toEqual({
    x: 380,
    y: 60,
    width: 820,
    height: 700,
  });
});
