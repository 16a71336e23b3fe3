import type { DialogAnswer, ShownDialog } from '../electron/system/dialog';
import type { Connection } from '../server/connection';
import type { FolderListing } from '../server/folders';
import { element } from './element';

interface Choice {
  wantsFolder: boolean;
  severalFiles: boolean;
  asksBeforeReplacing: boolean;
  extensions: string[];
}

function choiceOf({ options }: ShownDialog): Choice {
  const properties = Array.isArray(options.properties) ? options.properties : [];
  const filters = (options.filters ?? []) as Electron.FileFilter[];
  const extensions = filters.flatMap((filter) => filter.extensions);
  return {
    wantsFolder: properties.includes('openDirectory'),
    severalFiles: properties.includes('multiSelections'),
    asksBeforeReplacing: properties.includes('showOverwriteConfirmation'),
    extensions: extensions.includes('*') ? [] : extensions,
  };
}

const joined = (folder: string, name: string): string =>
  `${folder}${folder.endsWith('/') ? '' : '/'}${name}`;

/** Splits a suggested path; without a slash it is only a name. */
function splitPath(path: string): { folder?: string; name: string } {
  const slash = path.lastIndexOf('/');
  return slash < 0
    ? { name: path }
    : { folder: path.slice(0, slash) || '/', name: path.slice(slash + 1) };
}

/** The dialogs that ask for files, folders, or a place to save at. */
export function fileChooser(
  connection: Connection,
  dialog: ShownDialog,
  reply: (answer: DialogAnswer) => void,
): { content: Node[]; cancel: DialogAnswer } {
  const saves = dialog.kind === 'save';
  const { wantsFolder, severalFiles, asksBeforeReplacing, extensions } = choiceOf(dialog);
  const { defaultPath, buttonLabel } = dialog.options;
  const suggested = typeof defaultPath === 'string' ? defaultPath : '';
  const start = splitPath(suggested);
  const cancel: DialogAnswer = saves
    ? { kind: 'save', filePath: null }
    : { kind: 'open', filePaths: [] };

  const place = element('input');
  const name = element('input');
  name.value = saves ? start.name : '';
  name.autofocus = true;
  name.addEventListener('keydown', ({ key }) => key === 'Enter' && void accept());
  const list = element('div', { className: 'files' });
  const problem = element('p', { className: 'problem' });
  const chosen = new Set<string>();
  let folder = '';
  let files: string[] = [];
  let opened: Promise<void> | undefined;

  const accepts = (file: string): boolean =>
    extensions.length === 0 ||
    extensions.some((extension) => file.toLowerCase().endsWith(`.${extension.toLowerCase()}`));

  const choose = (file: string, row: HTMLElement, { detail }: MouseEvent): void => {
    const path = joined(folder, file);
    if (detail > 1) {
      // A double click takes what its first press has chosen.
      if (saves ? name.value === file : chosen.has(path)) void accept();
      return;
    }
    if (saves) {
      name.value = file;
      return;
    }
    if (!severalFiles) {
      chosen.clear();
      list.querySelectorAll('.chosen').forEach((other) => other.classList.remove('chosen'));
    }
    const isChosen = !chosen.delete(path);
    if (isChosen) chosen.add(path);
    row.classList.toggle('chosen', isChosen);
  };

  const draw = (listing: FolderListing): void => {
    ({ folder, files } = listing);
    place.value = folder;
    chosen.clear();
    list.replaceChildren(
      element('button', { text: '↑ ..', onclick: () => void open(listing.parent) }),
      ...listing.folders.map((entry) =>
        element('button', {
          text: `${entry}/`,
          // The second press of a double click falls on what the first one has opened.
          onclick: ({ detail }) => void (detail < 2 && open(joined(folder, entry))),
        }),
      ),
      ...(wantsFolder ? [] : files.filter(accepts)).map((entry) => {
        const row: HTMLElement = element('button', {
          text: entry,
          onclick: (event) => choose(entry, row, event),
        });
        return row;
      }),
    );
  };
  const open = async (wanted?: string): Promise<void> => {
    try {
      draw(await connection.group('folders').list(wanted));
      problem.textContent = '';
    } catch (error) {
      problem.textContent = error instanceof Error ? error.message : String(error);
    }
  };
  place.addEventListener('change', () => void (opened = open(place.value)));
  const begin = async (): Promise<void> => {
    // Where something is to be opened, the path may be a folder's own.
    if (!saves) await open(suggested);
    if (!folder) await open(start.folder);
    if (!folder) await open();
  };
  opened = begin();

  const accept = async (): Promise<void> => {
    // The press that leaves a typed folder only begins to open it.
    await opened;
    if (place.value !== folder) return;
    if (saves) {
      const replaces = asksBeforeReplacing && files.includes(name.value);
      if (name.value && (!replaces || confirm(`Replace "${name.value}"?`)))
        reply({ kind: 'save', filePath: joined(folder, name.value) });
      return;
    }
    const filePaths = wantsFolder ? [folder] : [...chosen];
    if (filePaths.length > 0) reply({ kind: 'open', filePaths });
  };
  const label = typeof buttonLabel === 'string' ? buttonLabel : saves ? 'Save' : 'Open';
  return {
    cancel,
    content: [
      element('h1', { text: dialog.title || label }),
      element('label', {}, 'Folder', place),
      list,
      problem,
      ...(saves ? [element('label', {}, 'Name', name)] : []),
      element(
        'div',
        { className: 'buttons' },
        element('button', { text: 'Cancel', onclick: () => reply(cancel) }),
        element('button', { text: label, className: 'primary', onclick: () => void accept() }),
      ),
    ],
  };
}
