import type { SettingsRecord } from '@common/settings/records';
import { app } from 'electron';
import { existsSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { linkHandler } from './link-handler';
import { createSchemeClaim } from './scheme-claim';

const OLDER_APP = 'Lumivane Document Editor';

let settings: Partial<SettingsRecord>;
let isEditorOn: boolean;
/** The name of the app that has the links. */
let handler: string;
const ask = vi.fn<() => Promise<number>>();
const notifyStateChanged = vi.fn();

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubEnv('LV_DOCUMENT_EDITOR_REGISTER_DEV', '1');
  vi.spyOn(process, 'platform', 'get').mockReturnValue('win32');
  vi.spyOn(app, 'isDefaultProtocolClient').mockImplementation(() => handler === 'this');
  vi.spyOn(app, 'setAsDefaultProtocolClient').mockImplementation(() => Boolean((handler = 'this')));
  vi.spyOn(app, 'removeAsDefaultProtocolClient').mockImplementation(() => !(handler = ''));
  vi.spyOn(app, 'getApplicationNameForProtocol').mockImplementation(() => handler);
  [settings, isEditorOn, handler] = [{}, true, ''];
  ask.mockReset();
  notifyStateChanged.mockReset();
});

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllEnvs();
  vi.restoreAllMocks();
});

const begin = async () => {
  const claim = createSchemeClaim({
    isEditorOn: () => isEditorOn,
    loadSettings: () => Promise.resolve(settings as SettingsRecord),
    saveSettings: async (patch) => void Object.assign(settings, patch),
    ask,
    notifyStateChanged,
  });
  await claim.begin(settings as SettingsRecord);
  return claim;
};

it('takes the links back from another app, with a look once a minute', async () => {
  const claim = await begin();
  expect(handler).toBe('this');
  handler = 'Some Browser';
  vi.advanceTimersByTime(59_999);
  await claim.recheck();
  expect(handler).toBe('Some Browser');
  vi.advanceTimersByTime(1);
  await claim.recheck();
  expect(handler).toBe('this');
  expect(ask).not.toHaveBeenCalled();
});

it.each([
  ['while the document editor is off', () => (isEditorOn = false), ''],
  [
    'from a run that may not claim them',
    () => vi.stubEnv('LV_DOCUMENT_EDITOR_REGISTER_DEV', ''),
    'this',
  ],
])('claims no links %s', async (_name, prepare, left) => {
  handler = 'this';
  prepare();
  const claim = await begin();
  expect(handler).toBe(left);
  expect(await claim.registerDocumentEditorProtocol({ force: true })).toBe(false);
});

it('asks once before it takes the links from the older app', async () => {
  handler = OLDER_APP;
  ask.mockResolvedValueOnce(1);
  await begin();
  expect(handler).toBe(OLDER_APP);
  const claim = await begin();
  vi.advanceTimersByTime(60_000);
  await claim.recheck();
  expect([handler, ask.mock.calls.length]).toEqual([OLDER_APP, 1]);

  expect(await claim.registerDocumentEditorProtocol({ force: true })).toBe(true);
  handler = OLDER_APP;
  await begin();
  expect([handler, ask.mock.calls.length]).toEqual(['this', 1]);
});

it('takes them at once when the person agrees, and shows it', async () => {
  handler = OLDER_APP;
  ask.mockResolvedValueOnce(0);
  await begin();
  expect(handler).toBe('this');
  expect(settings).toMatchObject({
    documentEditorOldAppNoticeShown: true,
    documentEditorDeferToOldApp: false,
  });
  expect(notifyStateChanged).toHaveBeenCalled();
});

it('gives the links back on Linux also when the app ends right after that', () => {
  const data = mkdtempSync(path.join(tmpdir(), 'links-'));
  vi.spyOn(process, 'platform', 'get').mockReturnValue('linux');
  vi.stubEnv('XDG_DATA_HOME', data);
  const entry = path.join(data, 'applications/lumivane-desktop-links.desktop');
  mkdirSync(path.dirname(entry));
  writeFileSync(entry, '');
  void linkHandler.release();
  expect(existsSync(entry)).toBe(false);
  rmSync(data, { recursive: true });
});
