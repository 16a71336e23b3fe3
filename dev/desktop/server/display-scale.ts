import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { provideControl } from '../controls';
import { readSettings } from '../settings';

declare module '../controls' {
  interface Controls {
    /** The person's screen has so many pixels for one of the page's. */
    'view.scale': (factor: number) => void;
  }
}

const fileOf = (home: string): string => path.join(home, 'display-scale');

/**
 * How dense the person's screen was when the view was last open. The browser takes its scale at its
 * start, before it can know who looks on.
 */
export function lastDisplayScale(home: string): number {
  try {
    return Number(readFileSync(fileOf(home), 'utf8')) || 1;
  } catch {
    return 1;
  }
}

provideControl('view.scale', (factor) => {
  const home = path.resolve(readSettings(process.env).home);
  if (factor === lastDisplayScale(home)) return;
  mkdirSync(home, { recursive: true });
  writeFileSync(fileOf(home), String(factor));
});
