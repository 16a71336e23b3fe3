import { readFileSync } from 'node:fs';
import { runInPageWorld, runInPreloadWorld } from './preload-worlds';
import type { PreloadFacts } from './preload-worlds';
import { createWire } from './wire';
import { createCrossing } from './world-crossing';

// Build tools wrap named functions in a helper that a page doesn't have.
const helper = 'const __name = (item) => item;';

export function pageWorldSource(): string {
  return `{${helper}(${String(runInPageWorld)})(${String(createCrossing)});}`;
}

export function preloadWorldSource(file: string, facts: PreloadFacts): string {
  const script = readFileSync(file, 'utf8');
  return [
    `{${helper}(${String(runInPreloadWorld)})(${String(createCrossing)},${String(createWire)},`,
    `${JSON.stringify(facts)},function (require, module, exports, process) {${script}\n});}`,
    `\n//# sourceURL=preload`,
  ].join('');
}
