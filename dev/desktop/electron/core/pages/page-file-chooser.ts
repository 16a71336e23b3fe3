import { dialog } from '../../system/dialog';
import { post } from '../channel';
import type { PageChannel } from '../channel';

interface ChooserOpened {
  mode: 'selectSingle' | 'selectMultiple';
  backendNodeId?: number;
}

/** A page's file field asks with the same dialog as the app itself. */
export function offerFiles(channel: PageChannel, announceFiles: (paths: string[]) => void): void {
  const choose = async ({ mode, backendNodeId }: ChooserOpened): Promise<void> => {
    const several = mode === 'selectMultiple' ? (['multiSelections'] as const) : [];
    const { filePaths: files } = await dialog.showOpenDialog({
      properties: ['openFile', ...several],
    });
    if (files.length === 0) return;
    announceFiles(files);
    post(channel, 'DOM.setFileInputFiles', { files, backendNodeId });
  };
  channel.on('Page.fileChooserOpened', (opened: ChooserOpened) => {
    choose(opened).catch((error: unknown) => process.emitWarning(String(error)));
  });
  post(channel, 'Page.setInterceptFileChooserDialog', { enabled: true });
}
