import { execFileSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { cp, rm } from 'node:fs/promises';
import path from 'node:path';
import { root } from './paths';

/** Tells of the window in front. */
export const NATIVE_PACKAGE = '@paymoapp/active-window';

const PARTS = ['package.json', 'dist', 'build/Release/PaymoActiveWindow.node'];

/** It can't be bundled. Where npm could not install it, the app does without. */
export async function copyNativePackage(
  appFolder: string,
  processor: string = process.arch,
): Promise<void> {
  const installed = path.join(root, 'node_modules', NATIVE_PACKAGE);
  if (!PARTS.every((part) => existsSync(path.join(installed, part)))) return;
  const source = processor === process.arch ? installed : await buildFor(processor, installed);
  const target = path.join(appFolder, 'node_modules', NATIVE_PACKAGE);
  for (const part of PARTS) {
    await cp(path.join(source, part), path.join(target, part), { recursive: true });
  }
}

/** Beside the installed one, which the checkout itself runs on. Answers the folder. */
async function buildFor(processor: string, installed: string): Promise<string> {
  const folder = path.join(root, 'node_modules/.cache/native', processor, 'active-window');
  await rm(path.dirname(folder), { recursive: true, force: true });
  await cp(installed, folder, { recursive: true });
  await rm(path.join(folder, 'build'), { recursive: true });
  // The package's own way to get its program, which asks this variable.
  const env = { ...process.env, npm_config_arch: processor };
  execFileSync('npm', ['run', 'install'], { cwd: folder, env, stdio: 'inherit' });
  return folder;
}
