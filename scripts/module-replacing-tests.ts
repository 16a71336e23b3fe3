import { existsSync, readdirSync, readFileSync } from 'node:fs';
import path from 'node:path';
import { root } from './paths';

const FOLDERS = ['common', 'main', 'preload', 'renderer', 'scripts', 'dev'];
const REPLACES = /\bvi\.mock\(/;

/**
 * The tests that put something else in a module's place, by themselves or through the helpers beside
 * them. They need modules of their own, which costs a second or two each; the others share theirs.
 */
export function moduleReplacingTests(): string[] {
  return FOLDERS.flatMap((folder) =>
    readdirSync(path.join(root, folder), { recursive: true, encoding: 'utf8' })
      .filter((file) => file.endsWith('.test.ts'))
      .map((file) => path.join(folder, file))
      .filter(replacesModules)
      .map((file) => file.replaceAll(path.sep, '/')),
  );
}

function replacesModules(file: string): boolean {
  const text = readFileSync(path.join(root, file), 'utf8');
  if (REPLACES.test(text)) return true;
  return [...text.matchAll(/(?:from|import) '(\.[^']*\/testing)'/g)].some(([, helpers = '']) => {
    const helperFile = path.join(root, path.dirname(file), `${helpers}.ts`);
    return existsSync(helperFile) && REPLACES.test(readFileSync(helperFile, 'utf8'));
  });
}
