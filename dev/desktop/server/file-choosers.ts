import type { PageChannel } from '../electron/core/channel';
import { dialog } from '../electron/system/dialog';

interface OpenedChooser {
  mode: 'selectSingle' | 'selectMultiple';
  backendNodeId?: number;
}

/** Asks the person for the files of a page's file input: a browser without a screen can't. */
export function answerFileChoosers(channel: PageChannel): void {
  channel.on('Page.fileChooserOpened', ({ mode, backendNodeId }: OpenedChooser) => {
    dialog
      .showOpenDialog({
        properties: mode === 'selectMultiple' ? ['openFile', 'multiSelections'] : ['openFile'],
      })
      .then(async ({ canceled, filePaths }) => {
        if (!canceled)
          await channel.send('DOM.setFileInputFiles', { files: filePaths, backendNodeId });
      })
      // The page left while its dialog was open.
      .catch(() => undefined);
  });
  channel.send('Page.setInterceptFileChooserDialog', { enabled: true }).catch(() => undefined);
}
