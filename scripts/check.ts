import { spawn } from 'node:child_process';
import path from 'node:path';
import { root } from './paths';

/** [name, the tool's own script, its arguments]. The names in `.bin` need a shell on Windows. */
const checks: [name: string, script: string, ...args: string[]][] = [
  ['types', 'typescript/bin/tsc', '-p', 'tsconfig.json'],
  ['types of pages', 'vue-tsc/bin/vue-tsc.js', '-p', 'tsconfig.pages.json'],
  [
    'lint',
    'eslint/bin/eslint.js',
    '.',
    '--cache',
    '--cache-location',
    'node_modules/.cache/eslint/',
    '--max-warnings',
    '0',
  ],
  [
    'unused',
    'knip/bin/knip.js',
    // Not its "binaries": the programs that the app starts are the system's own.
    '--include',
    'files,dependencies,unlisted,exports,types',
    '--no-progress',
  ],
  ['format', 'prettier/bin/prettier.cjs', '--check', '--cache', '--log-level', 'warn', '.'],
];

const results = await Promise.all(
  checks.map(
    ([name, script, ...args]) =>
      new Promise<boolean>((resolve) => {
        let output = '';
        const file = path.join(root, 'node_modules', script);
        const child = spawn(process.execPath, [file, ...args], { cwd: root });
        child.stdout.on('data', (chunk) => (output += String(chunk)));
        child.stderr.on('data', (chunk) => (output += String(chunk)));
        child.on('close', (code) => {
          console.log(code === 0 ? `${name}: fine` : `${name}: wrong\n${output}`);
          resolve(code === 0);
        });
      }),
  ),
);
process.exit(results.every(Boolean) ? 0 : 1);
