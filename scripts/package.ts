// Builds the installers of the system that it runs on: `npm run package [-- --managed]`.
import './build-values';
import { messageOf } from '@common/errors/message-of';
import { buildApp } from './build-app';
import path from 'node:path';
import { requireNativePackage } from './native-package';
import { pack } from './pack';
import { distFolder } from './paths';
import { requireReleaseNotes } from './release-notes';

try {
  requireNativePackage();
  requireReleaseNotes();
  await buildApp();
  const made = await pack({
    appFolder: path.join(distFolder, 'app'),
    output: path.join(distFolder, 'release'),
    isManaged: process.argv.includes('--managed'),
  });
  console.log(made.join('\n'));
} catch (error) {
  console.error(`The installers could not be built: ${messageOf(error)}`);
  console.error("Electron's program and the tools for installers are downloaded the first time.");
  process.exitCode = 1;
}
