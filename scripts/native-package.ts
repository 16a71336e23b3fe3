import { execFileSync } from 'node:child_process';
import { existsSync, rmSync } from 'node:fs';
import { cp, rm } from 'node:fs/promises';
import path from 'node:path';
import { root } from './paths';

/** Tells of the window in front. */
export const NATIVE_PACKAGE = '@paymoapp/active-window';

const PARTS = ['package.json', 'LICENSE', 'dist', 'build/Release/PaymoActiveWindow.node'];

export const hasNativePackage = (packages = path.join(root, 'node_modules')): boolean =>
  PARTS.every((part) => existsSync(path.join(packages, NATIVE_PACKAGE, part)));

/** Nobody would notice that an installed app lacks it, until a day has gone unrecorded. */
export function requireNativePackage(packages = path.join(root, 'node_modules')): void {
  if (hasNativePackage(packages)) return;
  // The next command tries to install it again. npm passes over a package that it finds there.
  rmSync(path.join(packages, '.lumivane-installed'), { force: true });
  rmSync(path.join(packages, NATIVE_PACKAGE), { recursive: true, force: true });
  throw new Error(
    'the program that watches windows is missing, since npm has neither downloaded nor compiled ' +
      `${NATIVE_PACKAGE}. Check the network connection and run the command again.`,
  );
}

/** It can't be bundled. Where npm could not install it, the app does without. */
export async function copyNativePackage(
  appFolder: string,
  processor: string = process.arch,
): Promise<void> {
  if (!hasNativePackage()) return;
  const installed = path.join(root, 'node_modules', NATIVE_PACKAGE);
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
