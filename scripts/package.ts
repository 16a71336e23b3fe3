// Builds the installers of the system that it runs on: `npm run package [-- --managed]`.
import { buildApp } from './build-app';
import path from 'node:path';
import { pack } from './pack';
import { distFolder } from './paths';

await buildApp();
const made = await pack({
  appFolder: path.join(distFolder, 'app'),
  output: path.join(distFolder, 'release'),
  isManaged: process.argv.includes('--managed'),
});
console.log(made.join('\n'));
