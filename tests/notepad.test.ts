import type { PageBridge } from '@common/bridge/page-bridge';
import type { Desktop } from '@dev/desktop/driver';
import { createSignedInHome, type SignedInHome } from '@dev/profile/signed-in-home';
import { ACME, startTestSite, type TestSite } from '@dev/site/testing';
import { mkdir, readFile, rm, writeFile } from 'node:fs/promises';
import path from 'node:path';
import type { Locator, Page } from 'playwright-core';
import { beforeEach, expect, it } from 'vitest';
import { alertButton, answerPrompt } from './prompts';
import { shareApp } from './share-app';

/** In the pages, where the functions given to `evaluate` run. */
declare const window: { desktop: PageBridge };

let site: TestSite;
let home: SignedInHome;
let app: Desktop;
let notepad: Page;

shareApp(
  async () => {
    site = await startTestSite();
    home = await createSignedInHome(site, { installations: 2 });
    ({ app } = await home.launch());
    notepad = await openNotepad();
  },
  async () => {
    await home?.remove();
    await site?.stop();
  },
);
beforeEach(() => site.control.clearFaults());

async function openNotepad(): Promise<Page> {
  await app.pressShortcut('CommandOrControl+Alt+N');
  return openedNotepad();
}

async function openedNotepad(): Promise<Page> {
  const page = await app.waitForWindow('notepad-window');
  await text(page).waitFor();
  return page;
}

const text = (page = notepad) => page.getByRole('textbox', { name: 'Start writing your notes…' });
const button = (name: string | RegExp) => notepad.getByRole('button', { name });
const noteFile = (account = home.accounts[0]) =>
  path.join(home.folder, '.config/Lumivane Desktop/notepad', account.uuid, 'notepad.md');
const readNote = (file: string) => readFile(file, 'utf8').catch(() => '');
const savedNote = () => readNote(noteFile());

/** Nothing can be written in the note's place. */
async function blockNote(): Promise<void> {
  await rm(noteFile());
  await mkdir(path.join(noteFile(), 'in the way'), { recursive: true });
}

const unblockNote = () => rm(noteFile(), { recursive: true });

/** Saves wait for a pause of a second. */
const soon = <Value>(read: () => Value) => expect.poll(read, { timeout: 10_000 });

async function empty(): Promise<void> {
  await text().click();
  await notepad.keyboard.press('Control+A');
  await notepad.keyboard.press('Delete');
}

/** Writes a note from nothing, and waits until it is on the disk. */
async function write(note: string): Promise<void> {
  await empty();
  await notepad.keyboard.type(note);
  await soon(savedNote).toContain(note.trim().slice(-10));
}

it('has the text of the last pause again after a kill', async () => {
  await write('Call Ann about the offer');
  await app.kill();
  ({ app } = await home.launch());
  notepad = await openNotepad();
  await soon(() => text().textContent()).toBe('Call Ann about the offer');
  // Where the person was, ready to go on.
  await notepad.keyboard.type(' today');
  await soon(savedNote).toContain('today');
});

it('goes on behind the last word after a quit in the middle of it', async () => {
  await write('Call');
  await notepad.keyboard.type(' Ann');
  await app.quit();
  ({ app } = await home.launch());
  notepad = await openNotepad();
  await notepad.keyboard.type('a');
  await soon(savedNote).toBe('Call Anna');
});

it('takes every letter from the moment it has the keyboard', async () => {
  await write('Ring');
  await app.press('notepad-window', 'Escape');
  await soon(() => app.window('notepad-window')).toBeUndefined();
  await app.pressShortcut('CommandOrControl+Alt+N');
  await app.waitFor('its focus', async () => (await app.window('notepad-window'))?.focused);
  for (const letter of '123456789') await app.press('notepad-window', letter);
  notepad = await openedNotepad();
  await soon(() => text().textContent()).toBe('Ring123456789');
});

it('goes on in the line that was begun before it closed', async () => {
  await write('Ring');
  for (const key of ['Enter', 'Escape']) await app.press('notepad-window', key);
  await soon(() => app.window('notepad-window')).toBeUndefined();
  notepad = await openNotepad();
  await notepad.keyboard.type('Ann');
  await soon(savedNote).toBe('Ring\n\nAnn');
});

it('goes on at the same word, also behind lines that end in a blank', async () => {
  await write('Call Ann \nBook the room');
  for (let step = 0; step < 'room'.length; step += 1) await notepad.keyboard.press('ArrowLeft');
  await notepad.keyboard.type('big ');
  await app.press('notepad-window', 'Control+Enter');
  await soon(() => app.window('notepad-window')).toBeUndefined();
  notepad = await openNotepad();
  await notepad.keyboard.type('new ');
  await soon(savedNote).toBe('Call Ann\n\nBook the big new room');
});

it('begins a new note on its first line, also after one that could not be read', async () => {
  await write('One\nThe second line');
  await app.press('notepad-window', 'Control+Enter');
  await soon(() => app.window('notepad-window')).toBeUndefined();
  await writeFile(noteFile(), 'One\0');
  await app.pressShortcut('CommandOrControl+Alt+N');
  notepad = await app.waitForWindow('notepad-window');
  await button('Start a new note').click();
  await alertButton(notepad, 'Start a new note').click();
  await notepad.locator('[role="textbox"]:focus').waitFor();
  await notepad.keyboard.type('New');
  await soon(savedNote).toBe('New');
});

it('takes them also while it draws a very long note', async () => {
  await write('Minutes');
  await app.press('notepad-window', 'Escape');
  await soon(() => app.window('notepad-window')).toBeUndefined();
  await writeFile(noteFile(), 'Minutes of all meetings. '.repeat(10_000));
  await app.pressShortcut('CommandOrControl+Alt+N');
  await app.waitFor('its focus', async () => (await app.window('notepad-window'))?.focused);
  await Promise.all([...'123456789'].map((letter) => app.press('notepad-window', letter)));
  notepad = await openedNotepad();
  await soon(savedNote).toContain('123456789');
  await write('Ring');
});

it('saves what was typed a moment before it closes, or stays to say that it can’t', async () => {
  await text().click();
  await notepad.keyboard.press('Control+End');
  await notepad.keyboard.type(' and at once');
  await app.press('notepad-window', 'Escape');
  await soon(() => app.window('notepad-window')).toBeUndefined();
  expect(await savedNote()).toContain('and at once');

  notepad = await openNotepad();
  await blockNote();
  await text().click();
  await notepad.keyboard.type('kept ');
  await button('Close').last().dblclick();
  await button("Couldn't save — retry").waitFor();
  await unblockNote();
  await button("Couldn't save — retry").click();
  await soon(savedNote).toContain('kept');
});

it('saves the last words also when the system’s own key closes the window', async () => {
  await write('Bring the plans');
  await notepad.keyboard.type(' and the keys');
  const shown = await app.window('notepad-window');
  await app.controls.gestureWindow(shown?.id ?? 0, 'close');
  await soon(() => app.window('notepad-window')).toBeUndefined();
  expect(await savedNote()).toBe('Bring the plans and the keys');
  notepad = await openNotepad();
});

it('writes a Tab behind text, and reaches the formatting from there by keyboard', async () => {
  await write('Name');
  for (const key of ['Tab', 'N', 'o']) await app.press('notepad-window', key);
  await soon(savedNote).toBe('Name\tNo');
  await notepad.keyboard.press('Shift+Tab');
  await soon(() => notepad.locator(':focus').getAttribute('title')).toBe('Bold');
});

it('leaves the keyboard to the text while its buttons are pressed', async () => {
  const press = (target: Locator) => app.click('notepad-window', target);
  const type = async (keys: string) => {
    for (const key of keys) await app.press('notepad-window', key === ' ' ? 'Space' : key);
  };
  await write('a');
  await press(button('Saved notes'));
  await type(' b');
  await press(button('Saved notes'));
  await type(' c');
  await press(button('Export'));
  await press(notepad.getByRole('menuitem', { name: 'Project file' }));
  await notepad.getByRole('dialog').waitFor();
  await app.press('notepad-window', 'Escape');
  await soon(() => notepad.getByRole('dialog').count()).toBe(0);
  await type(' d');
  await soon(() => text().textContent()).toBe('a b c d');
});

it('files a note, opens it again and deletes it', async () => {
  await write('Minutes of March');
  await button('Archive and start new').click();
  await soon(() => text().textContent()).toBe('');
  await button('Saved notes').click();
  await button(/Minutes of March/).click();
  await soon(() => text().textContent()).toBe('Minutes of March');
  // The list closes behind it.
  await soon(() => button(/Minutes of March/).count()).toBe(0);

  await button('Saved notes').click();
  await button(/Minutes of March/).hover();
  await button('Delete note').first().click();
  await alertButton(notepad, 'Delete').click();
  await notepad.getByText('Note deleted').waitFor();
  await soon(() => button(/Minutes of March/).count()).toBe(0);
  await button('Saved notes').click();
});

async function exportNote(name = 'Our offer'): Promise<void> {
  await button('Export').click();
  await notepad.getByRole('menuitem', { name: 'Project notebook' }).click();
  await notepad.getByRole('dialog').getByLabel('Notebook name').fill(name);
  await notepad.getByRole('dialog').getByLabel('Project').click();
  await notepad.getByRole('option').first().click();
  await button('Create notebook').click();
}

it('exports to a notebook, and warns when nobody says whether it arrived', async () => {
  await write('# Offer\nFor the Northwind project');
  await site.control.fault({
    method: 'POST',
    path: '*notebooks.json',
    times: 1,
    fault: { stored: true, instead: 'close' },
  });
  await exportNote();
  await notepad.getByText('The export may have been saved').waitFor();
  await alertButton(notepad, 'OK').click();
  await exportNote();
  await button('Export version 2').waitFor();
  const message = await notepad.getByText('Notebook created successfully').boundingBox();
  const next = await button('Export version 2').boundingBox();
  expect(message?.y, 'above the buttons').toBeLessThan((next?.y ?? 0) - (message?.height ?? 0));
  await button('Export version 2').click();
  await button('Export version 3').waitFor();
  const notebooks = await site.control.records(ACME, 'notebooks');
  const offers = notebooks.filter(({ name }) => name === 'Our offer');
  expect(offers.map(({ version }) => version)).toEqual([1, 2]);
  expect(offers[0]?.description).toBe('Offer\nFor the Northwind project');

  // The window goes, but not without knowing what became of the export.
  await site.control.fault({ method: 'PUT', path: '*notebooks/*', fault: { delayMs: 1000 } });
  await button('Export version 3').click();
  await app.press('notepad-window', 'Escape');
  await soon(() => app.window('notepad-window')).toBeUndefined();
  notepad = await openNotepad();
  await button('Export version 4').waitFor();

  // Who writes on meanwhile wants it to stay.
  await site.control.clearFaults();
  const exports = { method: 'PUT', path: '*notebooks/*' };
  const answer = await site.control.fault({ ...exports, fault: { instead: 'hold' } });
  await button('Export version 4').click();
  await app.press('notepad-window', 'Escape');
  await text().focus();
  await notepad.keyboard.type('One more thing');
  await answer.remove();
  await button('Export version 5').waitFor();
  await soon(savedNote).toContain('One more thing');
});

it('knows of an export after the app ended during it', async () => {
  await write('Minutes of March');
  await button('Archive and start new').click();
  await soon(() => text().textContent()).toBe('');
  await write('Minutes of April');
  const notebooks = '*notebooks.json';
  const sent = async () => (await site.control.requests({ path: notebooks })).length;
  const before = await sent();
  await site.control.fault({ path: notebooks, fault: { stored: true, instead: 'hold' } });
  await exportNote('April');
  await soon(sent).toBe(before + 1);
  await app.kill();
  await site.control.clearFaults();
  ({ app } = await home.launch());
  notepad = await openNotepad();
  await notepad.getByText('"April" may have been saved').waitFor();
  await alertButton(notepad, 'OK').click();

  // A quit waits for the answer.
  await site.control.fault({ path: notebooks, fault: { delayMs: 1000 } });
  await exportNote('April again');
  await soon(sent).toBe(before + 2);
  await app.quit();
  ({ app } = await home.launch());
  notepad = await openNotepad();
  await button('Export version 2').waitFor();
  expect(await notepad.getByText('may have been saved').count()).toBe(0);
});

it('asks once before a note goes to the AI, and hands its tasks on', async () => {
  await write('We should call Ann and then order paper');
  await button('Turn into tasks').click();
  await button('Cancel').click();
  expect(await site.control.requests({ path: '*write-with-ai' })).toEqual([]);
  await button('Turn into tasks').click();
  await button('Continue').click();
  await notepad.getByRole('dialog', { name: 'Action items' }).waitFor();
  await button('Create task').click();
  const quickAdd = await app.waitForWindow('quick-add-task-window');
  await app.click('quick-add-task-window', quickAdd.getByRole('button', { name: 'Cancel' }));

  // Whoever writes on isn't interrupted.
  const late = await site.control.fault({ path: '*write-with-ai', fault: { instead: 'hold' } });
  await button('Turn into tasks').click();
  await text().press('Control+End');
  await notepad.keyboard.type(' and tell');
  await late.remove();
  await button('Show').waitFor();
  await notepad.keyboard.type(' Bob');
  await soon(() => text().textContent()).toContain('and tell Bob');
  await button('Show').click();
  await notepad.getByRole('dialog', { name: 'Action items' }).waitFor();
  await button('Cancel').click();
  await soon(() => button('Show').count()).toBe(0);
  const later = await site.control.fault({ path: '*write-with-ai', fault: { instead: 'hold' } });
  await button('Turn into tasks').click();
  await button('Insert link').click();
  await later.remove();
  await button('Show').waitFor();
  await notepad.keyboard.type('https://');
  await soon(() => notepad.getByLabel('URL').inputValue()).toBe('https://');
  await app.press('notepad-window', 'Escape');

  // What was found in one account's note is nothing for another's tasks.
  const answer = await site.control.fault({ path: '*write-with-ai', fault: { instead: 'hold' } });
  await button('Turn into tasks').click();
  await switchTo(1);
  await answer.remove();
  await soon(() => button('Turn into tasks').getAttribute('aria-busy')).toBeNull();
  expect(await notepad.getByRole('dialog', { name: 'Action items' }).count()).toBe(0);
  await switchTo(0);

  await site.control.fault({ path: '*write-with-ai', fault: { answer: { status: 403 } } });
  await button('Turn into tasks').click();
  await notepad.getByText('AI features aren’t available on your plan.').waitFor();
  await soon(() => button('Turn into tasks').count()).toBe(0);
});

it('keeps each account’s note apart, also when one can’t be saved', async () => {
  await write('Of the first account');
  await blockNote();
  await notepad.keyboard.type(' alone');
  await switchTo(1);
  await soon(() => text().textContent()).toBe('');
  await notepad.keyboard.type('Of the second');
  await unblockNote();
  await writeFile(noteFile(), 'Of the first account');
  await switchTo(0);
  await soon(() => text().textContent()).toBe('Of the first account alone');
  await button("Couldn't save — retry").click();
  await soon(savedNote).toContain('alone');
  expect(await readFile(noteFile(home.accounts[1]), 'utf8')).toContain('Of the second');
});

it('does nothing to one account’s note that was asked about another’s', async () => {
  await write('Salaries of the first');
  await button('Archive and start new').click();
  await soon(() => text().textContent()).toBe('');
  await write('Another note');
  await button('Saved notes').click();
  await button(/Salaries of the first/).click();
  const question = notepad.getByRole('button', { name: 'Move and open' });
  await question.waitFor();
  // The main window goes to the other account meanwhile.
  const follow = (index: 0 | 1) => {
    const { uuid: accountUuid, account } = home.accounts[index] ?? home.accounts[0];
    const { url = '', name: accountName = '' } = account.installation;
    const change = { accountUuid, url, accountName, brandingColor: null };
    return notepad.evaluate(
      (sent) => window.desktop.channels.send('account-changed', sent),
      change,
    );
  };
  await follow(1);
  await soon(() => question.count()).toBe(0);
  await follow(0);
  await soon(() => text().textContent()).toBe('Another note');
  await button('Saved notes').click();
});

it('goes on behind the last word when the person comes back from another account', async () => {
  await write('Call');
  await notepad.keyboard.type(' Ann');
  await switchTo(1);
  await switchTo(0);
  await notepad.keyboard.type('a');
  await soon(savedNote).toBe('Call Anna');
});

it('undoes nothing of one account’s note in another’s', async () => {
  await switchTo(1);
  await empty();
  await soon(() => readNote(noteFile(home.accounts[1]))).toBe('');
  await switchTo(0);
  await write('Salaries');
  await empty();
  await soon(savedNote).toBe('');
  await switchTo(1);
  await notepad.keyboard.press('Control+z');
  await notepad.keyboard.type('Plan');
  await soon(() => text().textContent()).toBe('Plan');
  await switchTo(0);
});

it('hands its tasks to its own account, also before the app has followed there', async () => {
  const company = home.accounts[1]?.account.installation.name ?? '';
  await switchTo(1);
  await text().click();
  await notepad.keyboard.type('We should order paper');
  // From here on, the account's own site says no more of the AI.
  await button('Turn into tasks').waitFor();
  await switchTo(0);
  await site.control.fault({ method: 'GET', path: '*', fault: { delayMs: 3000 } });
  await switchTo(1);
  await button('Turn into tasks').click();
  // It asks the first time.
  await button(/^(Continue|Create task)$/).waitFor();
  if (await button('Continue').count()) await button('Continue').click();
  await button('Create task').click();
  const quickAdd = await app.waitForWindow('quick-add-task-window');
  await quickAdd.getByRole('button', { name: company }).waitFor();
  expect(await quickAdd.getByLabel('Task name').inputValue()).not.toBe('');
  await site.control.clearFaults();
  await app.click('quick-add-task-window', quickAdd.getByRole('button', { name: 'Cancel' }));
  await switchTo(0);
});

const UPLOADS = '*inlineImages/upload.json';

async function dropImage(): Promise<void> {
  const picture = path.join(home.folder, 'plan.png');
  await writeFile(picture, 'dots');
  await app.dropFiles('notepad-window', text(), [picture]);
}

/** Its upload is on its way until the answer's fault is removed. */
async function dropSlowImage() {
  const upload = await site.control.fault({ path: UPLOADS, fault: { instead: 'hold' } });
  await dropImage();
  await text().getByAltText('plan.png').first().waitFor({ state: 'attached' });
  return upload;
}

it('keeps an image that arrives after the person went to another account', async () => {
  await write('With a picture');
  const upload = await dropSlowImage();
  await switchTo(1);
  await upload.remove();
  await soon(savedNote).toMatch(/!\[plan\.png\]\(https:/);
  await switchTo(0);

  await site.control.fault({ path: UPLOADS, fault: { answer: { status: 503 } } });
  await dropImage();
  await notepad.getByText("Couldn't upload plan.png").waitFor();
});

it('neither closes nor quits over an image on its way without a word', async () => {
  await write('With a map');
  const upload = await dropSlowImage();
  await app.press('notepad-window', 'Escape');
  await notepad.getByText('An image is still being uploaded').waitFor();
  await app.press('tab-window', 'Control+q');
  await answerPrompt(app, "Your note couldn't be saved", 'Cancel');
  // Who closes again has decided.
  await app.press('notepad-window', 'Escape');
  await soon(() => app.window('notepad-window')).toBeUndefined();
  await upload.remove();
  expect(await savedNote()).toBe('With a map');
  notepad = await openNotepad();
});

it('stays for who asks for it again while it waits for an image', async () => {
  await write('With a sketch');
  const upload = await dropSlowImage();
  await app.press('notepad-window', 'Escape');
  await app.pressShortcut('CommandOrControl+Alt+N');
  await upload.remove();
  await soon(savedNote).toMatch(/!\[plan\.png\]\(https:/);
  await notepad.keyboard.type(' of it');
  await soon(savedNote).toContain('of it');
  expect((await app.window('notepad-window'))?.visible).toBe(true);
});

it('asks before a quit that comes right after a word that the disk refuses', async () => {
  await write('Call');
  await blockNote();
  await notepad.keyboard.type(' Ann');
  await app.press('tab-window', 'Control+q');
  await answerPrompt(app, "Your note couldn't be saved", 'Cancel');
  await unblockNote();
  await soon(savedNote).toBe('Call Ann');
});

it('files no note without an image that is on its way, and quits with it', async () => {
  await write('With a plan');
  const upload = await dropSlowImage();
  await button('Archive and start new').click();
  await notepad.getByText("Couldn't archive the note").waitFor();
  await alertButton(notepad, 'OK').click();
  await soon(() => button('OK').count()).toBe(0);
  await notepad.keyboard.type(' of it');
  const heard = await notepad.evaluateHandle(() => ({
    quit: new Promise<void>((resolve) => void window.desktop.onGracefulShutdown(resolve)),
  }));
  const release = heard.evaluate(({ quit }) => quit).then(() => upload.remove());
  await app.quit();
  await release;
  expect(await savedNote()).toMatch(/^With a plan!\[plan\.png\]\(https:.+\) of it$/);
});

async function switchTo(place: number): Promise<void> {
  const nameOf = (index: number) => home.accounts[index]?.account.installation.name ?? '';
  await notepad.getByRole('button', { name: nameOf(1 - place) }).click();
  await notepad.getByRole('menuitemradio', { name: nameOf(place) }).click();
  // The note is there, and takes the keys.
  await soon(() => notepad.locator('[role="textbox"]:focus').count()).toBe(1);
}
