import { afterEach, describe, expect, it } from 'vitest';
import { runControl } from '../../controls';
import type { DialogAnswer, ShownDialog } from './dialog';
import { dialog } from './index';

const answerNext = (answer: DialogAnswer): Promise<unknown> =>
  runControl('dialogs.answerNext', [answer]);

afterEach(() => runControl('dialogs.refuseUnexpected', [false]));

describe('native dialogs', () => {
  it('takes an answer given before or after it opens', async () => {
    await answerNext({ kind: 'open', filePaths: ['/a.txt'] });
    expect(await dialog.showOpenDialog({})).toEqual({ canceled: false, filePaths: ['/a.txt'] });

    const later = dialog.showSaveDialog({ title: 'Save backup' });
    await answerNext({ kind: 'save', filePath: null });
    expect(await later).toEqual({ canceled: true, filePath: '' });
  });

  it('names a button by its text, and refuses one that it does not have', async () => {
    const options = { message: 'Restart?', buttons: ['Later', 'Restart now'] };
    await answerNext({ kind: 'message', button: 'Restart now' });
    expect((await dialog.showMessageBox(options)).response).toBe(1);
    await answerNext({ kind: 'message', button: 'Maybe' });
    await expect(dialog.showMessageBox(options)).rejects.toThrow('no button "Maybe"');
  });

  it('fails at once when nobody expects it', async () => {
    await runControl('dialogs.refuseUnexpected', [true]);
    await expect(dialog.showOpenDialog({ title: 'Attach' })).rejects.toThrow('Unexpected open');
    const shown = (await runControl('dialogs.read', [])) as ShownDialog[];
    expect(shown.at(-1)).toMatchObject({ title: 'Attach', state: 'unexpected' });
  });
});
