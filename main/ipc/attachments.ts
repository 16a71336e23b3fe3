import type { PastedItem, RegisteredFiles } from '@common/attachments/records';
import { attachmentUpload } from '@main/accounts/uploads/attachment-upload';
import { BrowserWindow, type OpenDialogOptions, type WebContents } from 'electron';
import { handle, sendToPage } from '@main/shared/registration';
import { chooseFiles } from '@main/shared/system-dialogs';

const MAX_ITEMS = 50;

const pickerOptions: OpenDialogOptions = {
  title: 'Attach files',
  properties: ['openFile', 'multiSelections'],
};

/** Pages whose files go with them. */
const ownerPages = new WeakSet<WebContents>();

/** The page's id as the owner of its files. */
function ownerOf(page: WebContents): number {
  const { id } = page;
  if (!ownerPages.has(page)) {
    ownerPages.add(page);
    page.once('destroyed', () => attachmentUpload.releaseTokens(id, attachmentUpload.tokensOf(id)));
  }
  return id;
}

export function register(): void {
  handle('attachments:pick', async ({ sender }) => {
    const owner = ownerOf(sender);
    const window = BrowserWindow.fromWebContents(sender);
    const { canceled, filePaths } = await chooseFiles(window, pickerOptions);
    if (canceled || filePaths.length === 0) return { canceled: true, files: [], skipped: [] };
    return attachmentUpload.registerPaths(owner, filePaths);
  });

  handle('attachments:add-dropped', ({ sender }, paths) =>
    attachmentUpload.registerPaths(ownerOf(sender), listed(paths)),
  );

  handle('attachments:add-pasted', async ({ sender }, { items }) => {
    const owner = ownerOf(sender);
    const added: RegisteredFiles = { files: [], skipped: [] };
    for (const item of listed(items)) {
      const { files, skipped } = await addPasted(owner, item);
      added.files.push(...files);
      added.skipped.push(...skipped);
    }
    return added;
  });

  handle('attachments:upload', ({ sender }, { token, url }) =>
    attachmentUpload.uploadToken(
      sender.id,
      { token, url },
      { onProgress: (progress) => sendToPage(sender, 'attachments:progress', progress) },
    ),
  );

  handle('attachments:cancel', ({ sender }, token) =>
    attachmentUpload.cancelUpload(sender.id, token),
  );

  handle('attachments:release', ({ sender }, tokens) => {
    attachmentUpload.releaseTokens(sender.id, tokens);
    return true;
  });
}

async function addPasted(owner: number, item: PastedItem): Promise<RegisteredFiles> {
  return 'path' in item
    ? attachmentUpload.registerPaths(owner, [item.path])
    : attachmentUpload.registerPastedFiles(owner, [item]);
}

function listed<Item>(items: readonly Item[]): readonly Item[] {
  return Array.isArray(items) ? items.slice(0, MAX_ITEMS) : [];
}
