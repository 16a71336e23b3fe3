import type { PageBridge } from '@common/bridge/page-bridge';
import { buildEditLink, LINK_SCHEME } from '@common/document-editor/links';
import type { Desktop } from '@dev/desktop/driver';
import { createSignedInHome, type SignedInHome } from '@dev/profile/signed-in-home';
import { colleagueOf } from '@dev/site/seed/main-person';
import { ACME, BETA, startTestSite, type TestSite } from '@dev/site/testing';
import { readFile, writeFile } from 'node:fs/promises';
import path from 'node:path';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { openPlainPage } from './plain-page';
import { alertButton, answerPrompt, waitForPrompt } from './prompts';
import { shareApp } from './share-app';

/** In the pages, where the functions given to `evaluate` run. */
declare const window: { desktop: PageBridge };

const environment = { LV_DOCUMENT_EDITOR_REGISTER_DEV: '1', XDG_DATA_HOME: '' };

let site: TestSite;
let home: SignedInHome;
let app: Desktop;
let tab: Page;

shareApp(
  async () => {
    site = await startTestSite();
    home = await createSignedInHome(site, {
      // Long enough to see a save wait.
      documents: () => [{ _id: 'settings', type: 'settings', documentEditorUploadDelay: 30 }],
    });
    await launch();
  },
  async () => {
    await home?.remove();
    await site?.stop();
  },
);

async function launch(): Promise<void> {
  ({ app } = await home.launch({ environment }));
  tab = await app.waitForPage(`https://${ACME}/`);
}

async function addFile(name: string, lockedById?: number): Promise<number> {
  const [project] = await site.control.records(ACME, 'projects');
  const { id } = await site.control.addRecord(ACME, 'files', {
    projectId: project?.id ?? 0,
    name,
    contentType: 'text/plain',
    description: '',
    categoryId: 0,
    status: 'active',
    versions: [],
    isExternal: false,
    updatedAt: new Date().toISOString(),
    lockedById,
  });
  await site.control.uploadVersion(ACME, id, 'First words');
  return id;
}

async function onService(id: number): Promise<{ version?: number; text: string }> {
  const files = await site.control.records(ACME, 'files');
  const version = files.find((file) => file.id === id)?.versions.at(-1)?.number;
  const session = await site.signedIn();
  const { bytes } = await session.get(`/files/${id}/versions/${version}/download`);
  return { version, text: bytes.toString() };
}

const askedToOpen = async (name: string): Promise<string[]> =>
  (await app.shell.read())
    .filter(({ action, target }) => action === 'xdg-open' && target.endsWith(name))
    .map(({ target }) => target);

/** Answers where the file lies on this computer, once its app is asked to open it. */
const opened = (name: string): Promise<string> =>
  app.waitFor(`${name} to open in its app`, async () => (await askedToOpen(name)).at(0));

/** With the button in the web app. */
async function clickEditFile(id: number): Promise<void> {
  const address = `https://${ACME}/app/files/${id}`;
  await tab.goto(address);
  await app.click(address, tab.getByRole('button', { name: 'Edit File' }).first());
}

/** Somebody's browser hands the link over. */
const followFromOutside = (id: number): Promise<void> =>
  app.controls.secondLaunch(['app', buildEditLink({ host: ACME, fileId: id })]);

async function openEditorWindow(): Promise<Page> {
  const plain = await openPlainPage(app);
  await plain.evaluate(() => {
    window.desktop.openDocumentEditorWindow();
    window.desktop.closeQuickLogTimeWindow();
  });
  return app.waitForWindow('document-editor-window');
}

async function press(page: Page, file: string, button: string): Promise<void> {
  const row = page.getByRole('group', { name: file });
  await app.click('document-editor-window', row.getByRole('button', { name: button, exact: true }));
}

it('opens a file with one click, and tells in a corner what becomes of it', async ({ task }) => {
  // Another try has a file of its own.
  const name = `Plan ${task.result?.retryCount ?? 0}.txt`;
  const id = await addFile(name);
  const path = `/files/${id}/versions/1/download`;
  await site.control.fault({ path, fault: { delayMs: 1000 } });
  await clickEditFile(id);
  const file = await opened(name);
  const toast = await app.waitForWindow('upload-toast');
  await toast.getByText('Opened').waitFor();
  expect(await app.window('upload-toast')).toMatchObject({ focused: false, skipTaskbar: true });
  expect(await app.window('tab-window')).toMatchObject({ focused: true });

  await writeFile(file, 'Better words');
  await Promise.all([
    expect.poll(() => onService(id)).toEqual({ version: 2, text: 'Better words' }),
    toast.getByText('Version 2 uploaded').waitFor(),
  ]);
  await writeFile(file, 'The best words');
  await toast.getByText('Uploads in').waitFor();
  await app.click('upload-toast', toast.getByText(name));
  await toast.getByText('Version 3 uploaded').waitFor();
  expect(await onService(id)).toEqual({ version: 3, text: 'The best words' });
  await app.waitFor('the panel to leave', async () => !(await app.window('upload-toast'))?.visible);

  const editor = await openEditorWindow();
  await press(editor, name, 'Done');
  await editor.getByRole('group', { name }).waitFor({ state: 'detached' });
  const files = await site.control.records(ACME, 'files');
  expect(files.find((one) => one.id === id)?.lockedById).toBeUndefined();
});

it.each([
  ['Mine.txt', 'Upload mine as a new version', { version: 3, text: 'My words' }],
  ['Theirs.txt', 'Use theirs', { version: 2, text: 'Their words' }],
])('asks whose words of %s to keep: %s', async (name, answer, kept) => {
  const id = await addFile(name);
  await clickEditFile(id);
  const file = await opened(name);
  const editor = await openEditorWindow();
  await site.control.uploadVersion(ACME, id, 'Their words');
  await writeFile(file, 'My words');
  await press(editor, name, answer);
  if (answer === 'Use theirs') {
    await app.click('document-editor-window', alertButton(editor, answer));
  }
  await expect.poll(() => onService(id)).toEqual(kept);
  await expect.poll(() => readFile(file, 'utf8')).toBe(kept.text);
});

it('leaves it to the person what becomes of a conflict, also after a restart', async () => {
  const id = await addFile('Both.txt');
  await clickEditFile(id);
  const file = await opened('Both.txt');
  await site.control.uploadVersion(ACME, id, 'Their words');
  await writeFile(file, 'My words');
  const told = async () =>
    (await app.notifications.read()).filter(({ title }) => title === "Both.txt wasn't uploaded");
  await expect.poll(told).toHaveLength(1);
  await app.press('tab-window', 'Control+q');
  const question = await waitForPrompt(app, "Both.txt hasn't been uploaded");
  await question.getByText('Your changes are kept on this computer.', { exact: true }).waitFor();
  await answerPrompt(app, "Both.txt hasn't been uploaded", 'Quit');
  await app.exit();

  await launch();
  await expect.poll(told).toHaveLength(1);
  await clickEditFile(id);
  const editor = await app.waitForWindow('document-editor-window');
  await press(editor, 'Both.txt', 'Upload mine as a new version');
  await expect.poll(() => onService(id)).toEqual({ version: 3, text: 'My words' });
});

it('opens nothing for a link from outside without a click here', async () => {
  const id = await addFile('Letter.txt');
  await followFromOutside(id);
  await answerPrompt(app, 'Edit "Letter.txt"?', 'Cancel');
  const downloads = await site.control.requests({ path: `/files/${id}/versions/1/download` });
  expect([await askedToOpen('Letter.txt'), downloads]).toEqual([[], []]);

  await followFromOutside(id);
  await answerPrompt(app, 'Edit "Letter.txt"?', 'Open');
  expect(await readFile(await opened('Letter.txt'), 'utf8')).toBe('First words');
});

it('asks before it opens what another site wants, embedded in a page of this one', async () => {
  const id = await addFile('Contract.txt');
  await tab.goto(`https://${ACME}/app/files`);
  const stranger = tab.waitForEvent('framenavigated', (frame) => frame.url().includes(BETA));
  await tab.evaluate((src) => {
    document.body.append(Object.assign(document.createElement('iframe'), { src }));
  }, `https://${BETA}/`);
  await (
    await stranger
  ).evaluate(
    async ([request, link]) => {
      await fetch(request, { mode: 'no-cors', credentials: 'include' });
      open(link);
    },
    [
      `https://${ACME}/projects/api/v3/documentEditor/${id}/getToken.json`,
      buildEditLink({ host: ACME, fileId: id }),
    ] as const,
  );
  await answerPrompt(app, 'Edit "Contract.txt"?', 'Cancel');
  expect(await askedToOpen('Contract.txt')).toEqual([]);
});

it('keeps the words of somebody who edits what a colleague has locked', async () => {
  const [installation] = site.world.installations;
  const colleague = installation && colleagueOf(installation);
  const id = await addFile('Shared.txt', colleague?.id);
  await followFromOutside(id);
  await answerPrompt(app, 'Edit "Shared.txt"?', 'Open');
  await answerPrompt(app, '"Shared.txt" is locked by someone else', 'Open anyway');
  const file = await opened('Shared.txt');
  const editor = await openEditorWindow();
  await writeFile(file, 'Words in waiting');
  await editor.getByText('someone else has the file locked').waitFor();
  expect((await onService(id)).version).toBe(1);
  await site.control.changeRecord(ACME, 'files', id, { lockedById: 0 });
  await press(editor, 'Shared.txt', 'Upload');
  await expect.poll(() => onService(id)).toEqual({ version: 2, text: 'Words in waiting' });
});

it('takes what was saved offline, and while the app was away, to the service later', async () => {
  const id = await addFile('Diary.txt');
  await clickEditFile(id);
  const file = await opened('Diary.txt');
  const editor = await openEditorWindow();
  await app.controls.setOffline(true);
  await writeFile(file, 'Words of a journey');
  await editor.getByText('Trying again').waitFor();
  await app.press('tab-window', 'Control+q');
  await answerPrompt(app, "Diary.txt hasn't been uploaded", 'Cancel');
  await app.kill();

  await launch();
  await expect.poll(() => onService(id)).toEqual({ version: 2, text: 'Words of a journey' });
  await app.kill();
  await writeFile(file, 'Words of the night');
  await launch();
  await expect.poll(() => onService(id)).toEqual({ version: 3, text: 'Words of the night' });
});

it('sends what was saved just before the person quits', async () => {
  const id = await addFile('Minutes.txt');
  await clickEditFile(id);
  const file = await opened('Minutes.txt');
  await expect.poll(() => readFile(file, 'utf8')).toBe('First words');
  const page = await openPlainPage(app);
  const path = '*/pendingfiles/presignedurl.json';
  const answer = await site.control.fault({ path, fault: { instead: 'hold' } });
  await writeFile(file, 'Last words');
  void page.evaluate(() => window.desktop.exit()).catch(() => undefined);
  // Nobody should work on there meanwhile.
  await app.waitFor('the app out of sight', async () => !(await app.window('tab-window'))?.visible);
  await answer.remove();
  expect(await app.exit()).toBe(0);
  expect(await onService(id)).toEqual({ version: 2, text: 'Last words' });
  await launch();
});

it('takes the links back from another program', async () => {
  const claimed = async () => (await app.controls.appState()).claimedSchemes;
  await expect.poll(claimed).toEqual([LINK_SCHEME]);
  await app.controls.giveSchemeAway(LINK_SCHEME);
  const page = await openPlainPage(app);
  expect(await page.evaluate(() => window.desktop.documentEditor.makeDefaultHandler())).toEqual({
    success: true,
  });
  expect(await claimed()).toEqual([LINK_SCHEME]);

  await app.controls.giveSchemeAway(LINK_SCHEME);
  await app.quit();
  await launch();
  await expect.poll(claimed).toEqual([LINK_SCHEME]);

  // The program was moved, or has the name of its new version.
  const applications = path.join(home.folder, '.local/share/applications');
  const entry = path.join(applications, 'lumivane-desktop-links.desktop');
  const current = await readFile(entry, 'utf8');
  await app.quit();
  await writeFile(entry, current.replace(/^Exec=.*$/m, 'Exec=/old/place %u'));
  await launch();
  await expect.poll(() => readFile(entry, 'utf8')).toBe(current);
});
