import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { writeFile } from 'node:fs/promises';
import path from 'node:path';
import { root } from './paths';

/** Parts of them are in the styles, and in the program that watches windows. */
const UNSEEN_BY_BUNDLERS = ['tailwindcss', '@fontsource/inter', 'node-addon-api'];

/** Adds the license texts of all packages that these files are from to the built app. */
export async function writeLicenses(appFolder: string, bundledFiles: string[]): Promise<void> {
  const files = [...bundledFiles, ...UNSEEN_BY_BUNDLERS.map((name) => `node_modules/${name}`)];
  const folders = files
    .map((file) => /^.*node_modules\/(@[^/]+\/)?[^/]+/.exec(file)?.[0])
    .filter((folder) => folder !== undefined)
    .map((folder) => path.resolve(root, folder))
    // That program's packages are missing where npm couldn't install it.
    .filter((folder) => existsSync(folder));
  const texts = [...new Set(folders)].map(licenseOf).sort();
  await writeFile(path.join(appFolder, 'LICENSES.txt'), texts.join(`\n\n${'-'.repeat(80)}\n\n`));
}

function licenseOf(folder: string): string {
  const read = (file: string): string => readFileSync(path.join(folder, file), 'utf8');
  const { name, version, license } = JSON.parse(read('package.json')) as Record<string, string>;
  const files = readdirSync(folder);
  const own = files.find((file) => /^(licen[cs]e|copying)/i.test(file));
  const readme = files.find((file) => /^readme/i.test(file));
  // Small packages have it at the end of their description, or say only which one it is.
  const text = own ? read(own) : readme && /^#+ *licen[cs]e\s*([^]*)/im.exec(read(readme))?.[1];
  return `${name} ${version}\n\n${(text || license || '').trim()}`;
}
