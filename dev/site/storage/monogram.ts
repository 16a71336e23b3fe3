import { colorOf, mixed, pngImage, type Color } from './png';

/**
 * Capital letters as lines of a pen, ten units high: their width, then a path of moves (M), lines
 * (L) and curves (Q, with the point that pulls them).
 */
const LETTERS: Record<string, [width: number, path: string]> = {
  A: [9, 'M0 10L4.5 0L9 10M1.7 6.5L7.3 6.5'],
  B: [
    7.4,
    'M0 0L0 10L4 10Q7.4 10 7.4 7.4Q7.4 4.8 4 4.8L0 4.8M0 0L3.7 0Q6.8 0 6.8 2.4Q6.8 4.8 3.7 4.8',
  ],
  C: [8.4, 'M8.4 2Q7.4 0 4.6 0Q0 0 0 5Q0 10 4.6 10Q7.4 10 8.4 8'],
  D: [8.2, 'M0 0L0 10L3.4 10Q8.2 10 8.2 5Q8.2 0 3.4 0L0 0'],
  E: [6.2, 'M6.2 0L0 0L0 10L6.2 10M0 4.8L5.6 4.8'],
  F: [6, 'M6 0L0 0L0 10M0 4.9L5.4 4.9'],
  G: [8.8, 'M8.5 2Q7.5 0 4.6 0Q0 0 0 5Q0 10 4.6 10Q8.8 10 8.8 5.6L5 5.6'],
  H: [7.8, 'M0 0L0 10M7.8 0L7.8 10M0 4.9L7.8 4.9'],
  I: [0, 'M0 0L0 10'],
  J: [5.6, 'M5.6 0L5.6 7Q5.6 10 2.8 10Q0.4 10 0 7.6'],
  K: [7.4, 'M0 0L0 10M7 0L0 6.4M2.8 4L7.4 10'],
  L: [5.8, 'M0 0L0 10L5.8 10'],
  M: [9.6, 'M0 10L0 0L4.8 7L9.6 0L9.6 10'],
  N: [7.8, 'M0 10L0 0L7.8 10L7.8 0'],
  O: [9.4, 'M4.7 0Q0 0 0 5Q0 10 4.7 10Q9.4 10 9.4 5Q9.4 0 4.7 0'],
  P: [7, 'M0 10L0 0L3.8 0Q7 0 7 2.9Q7 5.8 3.8 5.8L0 5.8'],
  Q: [9.4, 'M4.7 0Q0 0 0 5Q0 10 4.7 10Q9.4 10 9.4 5Q9.4 0 4.7 0M6 7.2L9 10.6'],
  R: [7.3, 'M0 10L0 0L3.8 0Q7 0 7 2.9Q7 5.8 3.8 5.8L0 5.8M3.9 5.8L7.3 10'],
  S: [
    7.2,
    'M6.8 2.2Q6.4 0 3.5 0Q0.4 0 0.4 2.4Q0.4 4.3 3.6 4.9Q7.2 5.5 7.2 7.5Q7.2 10 3.7 10Q0.4 10 0 7.7',
  ],
  T: [7.6, 'M0 0L7.6 0M3.8 0L3.8 10'],
  U: [7.6, 'M0 0L0 6.2Q0 10 3.8 10Q7.6 10 7.6 6.2L7.6 0'],
  V: [8.4, 'M0 0L4.2 10L8.4 0'],
  W: [12, 'M0 0L3 10L6 1L9 10L12 0'],
  X: [7.8, 'M0 0L7.8 10M7.8 0L0 10'],
  Y: [8, 'M0 0L4 5.2L8 0M4 5.2L4 10'],
  Z: [7, 'M0 0L7 0L0 10L7 10'],
};

const PEN = 1.8;
const GAP = 2.6;
const CURVE_STEPS = 8;
const WHITE = colorOf('#ffffff');

interface Segment {
  x: number;
  y: number;
  /** From the start to the end. */
  dx: number;
  dy: number;
}

/** A colored square, its corners cut by `radius`, with up to two letters in its middle. */
export function monogram(
  text: string,
  { color, size, radius }: { color: string; size: number; radius: number },
): Buffer {
  const ground = colorOf(color);
  // Two letters also fit where the square is shown as a circle.
  const unit = size / (text.length > 1 ? 36 : 25);
  const segments = segmentsOf(text).map(({ x, y, dx, dy }) => ({
    x: size / 2 + x * unit,
    y: size / 2 + y * unit,
    dx: dx * unit,
    dy: dy * unit,
  }));
  return pngImage(size, size, (column, row) => {
    const [x, y] = [column + 0.5, row + 0.5];
    let distance = size;
    for (const segment of segments) distance = Math.min(distance, distanceTo(segment, x, y));
    const inked = mixed(ground, WHITE, covered((PEN * unit) / 2 - distance));
    return faded(inked, covered(insideCorners(x, y, size, radius)));
  });
}

/** How much of a point lies inside an edge that is that far away. */
function covered(distance: number): number {
  return Math.min(1, Math.max(0, distance + 0.5));
}

function faded([red, green, blue, opacity]: Color, share: number): Color {
  return [red, green, blue, Math.round(opacity * share)];
}

/** How far a point lies inside a square with round corners. */
function insideCorners(x: number, y: number, size: number, radius: number): number {
  const past = (value: number): number => Math.max(radius - value, value - (size - radius), 0);
  return radius ? radius - Math.hypot(past(x), past(y)) : size;
}

function distanceTo({ x, y, dx, dy }: Segment, atX: number, atY: number): number {
  const along = ((atX - x) * dx + (atY - y) * dy) / (dx * dx + dy * dy || 1);
  const share = Math.min(1, Math.max(0, along));
  return Math.hypot(atX - x - share * dx, atY - y - share * dy);
}

/** The lines of all letters, side by side around the middle. */
function segmentsOf(text: string): Segment[] {
  const letters = [...text.normalize('NFD').toUpperCase()].flatMap((letter) => {
    const found = LETTERS[letter];
    return found ? [found] : [];
  });
  const width = letters.reduce((sum, [own]) => sum + own, 0) + GAP * (letters.length - 1);
  let left = -width / 2;
  return letters.flatMap(([own, path]) => {
    const lines = linesOf(path).map((line) => ({ ...line, x: line.x + left, y: line.y - 5 }));
    left += own + GAP;
    return lines;
  });
}

function linesOf(path: string): Segment[] {
  const lines: Segment[] = [];
  let [x, y] = [0, 0];
  const lineTo = (toX: number, toY: number): void => {
    lines.push({ x, y, dx: toX - x, dy: toY - y });
    [x, y] = [toX, toY];
  };
  for (const [, step, numbers = ''] of path.matchAll(/([MLQ])([^MLQ]+)/g)) {
    const [a = 0, b = 0, toX = 0, toY = 0] = numbers.split(' ').map(Number);
    if (step === 'M') [x, y] = [a, b];
    else if (step === 'L') lineTo(a, b);
    else {
      const [fromX, fromY] = [x, y];
      for (let index = 1; index <= CURVE_STEPS; index += 1) {
        const share = index / CURVE_STEPS;
        const bend = (from: number, pull: number, to: number): number =>
          (1 - share) ** 2 * from + 2 * share * (1 - share) * pull + share ** 2 * to;
        lineTo(bend(fromX, a, toX), bend(fromY, b, toY));
      }
    }
  }
  return lines;
}
