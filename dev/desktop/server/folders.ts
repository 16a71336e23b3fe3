import { readdir } from 'node:fs/promises';
import path from 'node:path';
import { provideControl } from '../controls';
import { readSettings } from '../settings';

export interface FolderListing {
  folder: string;
  parent: string;
  folders: string[];
  files: string[];
}

declare module '../controls' {
  interface Controls {
    /** What the view's file dialogs show. Without a folder it is the home of this run. */
    'folders.list': (folder?: string) => Promise<FolderListing>;
  }
}

provideControl('folders.list', async (wanted) => {
  const home = path.resolve(readSettings(process.env).home);
  const folder = wanted ? path.resolve(home, wanted) : home;
  const entries = await readdir(folder, { withFileTypes: true });
  const visible = entries.filter((entry) => !entry.name.startsWith('.'));
  const names = (isFolder: boolean): string[] =>
    visible
      .filter((entry) => entry.isDirectory() === isFolder)
      .map((entry) => entry.name)
      .sort((one, other) => one.localeCompare(other));
  return { folder, parent: path.dirname(folder), folders: names(true), files: names(false) };
});
