import { BUILD_CONFIG } from '@common/build-config';
import type { ReleaseEntry } from '@common/updates/records';
import { parse } from '@common/updates/versions';
import { Arch, build, type Configuration } from 'electron-builder';
import { mkdir, readFile, rm, writeFile } from 'node:fs/promises';
import path from 'node:path';
import { LINUX_PROGRAM, startUnderX11 } from './linux-program';
import { copyNativePackage } from './native-package';
import { root } from './paths';

const manifest = JSON.parse(await readFile(path.join(root, 'package.json'), 'utf8')) as {
  version: string;
  description: string;
  devDependencies: { electron: string };
};

export interface Packaging {
  /** The built app. */
  appFolder: string;
  output: string;
  /** Where Electron's program lies; without it, it is downloaded. */
  electronFolder?: string;
  /** For organisations that deploy the app and its updates themselves. */
  isManaged?: boolean;
  /** Only the folder that an installer would pack. */
  isFolderOnly?: boolean;
}

/** What `electron-builder` makes of the built app, on the system that it runs on. */
function configurationOf({ appFolder, output, ...packaging }: Packaging): Configuration {
  const { electronFolder, isManaged = false } = packaging;
  return {
    appId: 'com.lv.desktop',
    productName: 'Lumivane Desktop',
    artifactName: `Lumivane-Desktop-\${version}-\${os}-\${arch}${isManaged ? '-enterprise' : ''}.\${ext}`,
    directories: {
      app: appFolder,
      output,
      buildResources: path.join(root, 'assets/images'),
    },
    files: [
      '**/*',
      '!**/*.map',
      // Its own filter, since packages are otherwise taken from the checkout's list.
      { from: 'node_modules', to: 'node_modules', filter: ['**/*', '!**/*.{d.ts,map}'] },
    ],
    // Programs of the system can't be loaded from inside an archive.
    asarUnpack: ['node_modules/**', 'main/window-watch.cjs'],
    // The built app holds all that it needs; this keeps the checkout's packages out.
    beforeBuild: async () => false,
    beforePack: async ({ electronPlatformName, arch }) => {
      // The only system that installers for two processors are built on.
      if (electronPlatformName === 'darwin') await copyNativePackage(appFolder, Arch[arch]);
    },
    afterPack: startUnderX11,
    ...(electronFolder && { electronDist: electronFolder }),
    electronVersion: manifest.devDependencies.electron,
    extraMetadata: {
      description: manifest.description,
      // The maker, in what the systems show of the program.
      author: 'Lumivane',
      // By it Linux knows which windows belong to the app.
      desktopName: `${LINUX_PROGRAM}.desktop`,
      ...(isManaged && { lvManagedBuild: true }),
    },
    protocols: { name: 'Lumivane Document Editor', schemes: ['lumivane'] },
    publish: isManaged
      ? null
      : {
          provider: 'generic',
          url: BUILD_CONFIG.feedStorage,
          useMultipleRangeRequest: false,
        },
    generateUpdatesFilesForAllChannels: true,
    // Its runtime holds all that it needs. The one that is taken otherwise needs a library of older systems.
    toolsets: { appimage: '1.0.3' },
    linux: {
      target: 'AppImage',
      category: 'Office',
      // As it is: the others would have to be converted, with a program that is downloaded for it.
      icon: 'title-icon.png',
      executableName: LINUX_PROGRAM,
      // In place of "--no-sandbox".
      executableArgs: [],
    },
    mac: {
      // Both in one run, since one feed file names them all.
      target: ['dmg', 'zip'].map((target) => ({ target, arch: ['arm64', 'x64'] })),
      minimumSystemVersion: '13.0',
      icon: 'icon.icns',
      // Apple's own processors start nothing without a signature, so it gets one without a name.
      ...(!process.env.CSC_LINK && !process.env.CSC_NAME && { identity: '-' }),
    },
    win: {
      target: isManaged ? 'msi' : 'nsis',
      icon: 'iconset.ico',
      executableName: 'Lumivane Desktop',
    },
    nsis: { shortcutName: 'Lumivane Desktop' },
    msi: { perMachine: true, shortcutName: 'Lumivane Desktop' },
  };
}

/** Answers the paths of what was made. */
export async function pack(packaging: Packaging): Promise<string[]> {
  await rm(packaging.output, { recursive: true, force: true });
  const config = configurationOf(packaging);
  const made = await build({ config, publish: 'never', dir: packaging.isFolderOnly });
  if (!packaging.isManaged) await writeReleaseHistory(packaging);
  return made;
}

/** What changed in each release: beside the feed, for whoever runs an older version. */
async function writeReleaseHistory({ appFolder, output }: Packaging): Promise<void> {
  const folder = path.join(output, 'releases/history');
  await mkdir(folder, { recursive: true });
  const file = path.join(appFolder, 'assets/releases.json');
  const releases = JSON.parse(await readFile(file, 'utf8')) as ReleaseEntry[];
  const [ownChannel = ''] = parse(manifest.version).prerelease.split('.');
  for (const channel of new Set(['latest', 'beta', 'alpha', ownChannel || 'latest'])) {
    // Who waits for the final releases hears nothing of what led to them.
    const shown = releases.filter(({ prerelease }) => !prerelease || channel !== 'latest');
    await writeFile(path.join(folder, `${channel}.json`), JSON.stringify(shown, null, 2));
  }
}
