import { keepNotesAtEnd, notepad } from '@main/notepad';
import { currentAccountId } from '@main/shared/account-ids';
import { handle } from '@main/shared/registration';
import type { IpcContext } from '@main/shell/contexts';

/** The notes of each account. */
export function register({ dataManager }: Pick<IpcContext, 'dataManager'>): void {
  keepNotesAtEnd();
  handle('load-notepad', async (_event, { accountName }) => {
    const uuid = accountName && currentAccountId(accountName);
    return notepad.load(accountName, uuid ? await dataManager.getAccount({ uuid }) : null);
  });
  handle('save-notepad', (_event, { accountName, content, lacksImages }) =>
    notepad.save(accountName, content, { lacksImages }),
  );
  handle('notepad-set-aside-unreadable', (_event, { accountName }) =>
    notepad.setAside(accountName),
  );
  handle('archive-notepad', (_event, { accountName }) => notepad.archive(accountName));
  handle('list-notepad-archives', (_event, { accountName }) => notepad.listArchives(accountName));
  handle('load-notepad-archive', (_event, { accountName, archivePath }) =>
    notepad.loadArchive(accountName, archivePath),
  );
  handle('delete-notepad-archive', (_event, { accountName, archivePath }) =>
    notepad.deleteArchive(accountName, archivePath),
  );

  handle('save-notepad-scroll-position', (_event, { accountName, scrollTop }) =>
    notepad.setMeta(accountName, { scrollTop }),
  );
  handle(
    'get-notepad-scroll-position',
    (_event, { accountName }) => notepad.meta(accountName).scrollTop ?? 0,
  );
  handle('save-notepad-cursor-position', (_event, { accountName, position }) =>
    notepad.setMeta(accountName, { cursorPosition: position }),
  );
  handle(
    'get-notepad-cursor-position',
    (_event, { accountName }) => notepad.meta(accountName).cursorPosition ?? null,
  );
  handle('save-notepad-linked-resource', (_event, { accountName, linkedResource }) =>
    notepad.keepLink(accountName, linkedResource),
  );
  handle(
    'get-notepad-linked-resource',
    (_event, { accountName }) => notepad.meta(accountName).linkedResource ?? null,
  );
  handle('mark-notepad-export', (_event, { accountName, underWay }) =>
    notepad.markExport(accountName, underWay),
  );
  handle('get-marked-notepad-export', (_event, { accountName }) =>
    notepad.markedExport(accountName),
  );
}
