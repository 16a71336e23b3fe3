import { existsSync, readdirSync, readFileSync } from 'node:fs';
import path from 'node:path';
import { root } from './paths';

const FOLDERS = ['common', 'main', 'preload', 'renderer', 'scripts', 'dev'];

/** Puts something else in a module's place, or steers the desktop that all tests of a process share. */
const NEEDS_OWN_MODULES = /\b(?:vi\.mock|runControl)\(/;

/**
 * The tests that need modules of their own, for what they do themselves or the helpers beside them.
 * That costs a second or two each, so the others share theirs.
 */
export function testsApart(): string[] {
  return FOLDERS.flatMap((folder) =>
    readdirSync(path.join(root, folder), { recursive: true, encoding: 'utf8' })
      .filter((file) => file.endsWith('.test.ts') && !file.endsWith('.browser.test.ts'))
      .map((file) => path.join(folder, file))
      .filter(needsOwnModules)
      .map((file) => file.replaceAll(path.sep, '/')),
  );
}

function needsOwnModules(file: string): boolean {
  const text = readFileSync(path.join(root, file), 'utf8');
  if (NEEDS_OWN_MODULES.test(text)) return true;
  return [...text.matchAll(/(?:from|import) '(\.[^']*\/testing)'/g)].some(([, helpers = '']) => {
    const helperFile = path.join(root, path.dirname(file), `${helpers}.ts`);
    return existsSync(helperFile) && NEEDS_OWN_MODULES.test(readFileSync(helperFile, 'utf8'));
  });
}
