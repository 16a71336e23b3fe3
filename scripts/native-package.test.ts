import { existsSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { NATIVE_PACKAGE, requireNativePackage } from './native-package';

let packages: string;
beforeEach(() => {
  packages = mkdtempSync(path.join(tmpdir(), 'lumivane-packages-'));
});
afterEach(() => rmSync(packages, { recursive: true }));

it('refuses installers without the program that watches windows, which the next command installs', () => {
  const stamp = path.join(packages, '.lumivane-installed');
  writeFileSync(stamp, '');
  // npm brought the package, but not its program, and would take it for installed.
  const installed = path.join(packages, NATIVE_PACKAGE);
  mkdirSync(path.join(installed, 'dist'), { recursive: true });
  expect(() => requireNativePackage(packages)).toThrow(NATIVE_PACKAGE);
  expect([stamp, installed].filter(existsSync)).toEqual([]);
});
