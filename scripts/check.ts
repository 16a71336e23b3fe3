import { spawn } from 'node:child_process';
import path from 'node:path';
import { root } from './paths';

const tool = (name: string): string => path.join(root, 'node_modules/.bin', name);

const checks: [name: string, command: string, ...args: string[]][] = [
  ['types', tool('tsc'), '-p', 'tsconfig.json'],
  ['types of pages', tool('vue-tsc'), '-p', 'tsconfig.pages.json'],
  [
    'lint',
    tool('eslint'),
    '.',
    '--cache',
    '--cache-location',
    'node_modules/.cache/eslint/',
    '--max-warnings',
    '0',
  ],
  ['format', tool('prettier'), '--check', '--cache', '--log-level', 'warn', '.'],
];

const results = await Promise.all(
  checks.map(
    ([name, command, ...args]) =>
      new Promise<boolean>((resolve) => {
        let output = '';
        const child = spawn(command, args, { cwd: root, shell: process.platform === 'win32' });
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
