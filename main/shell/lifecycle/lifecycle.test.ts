import { app, type LoginItemSettings } from 'electron';
import {
  appendFileSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterEach, describe, expect, it, vi } from 'vitest';
import { channelOf, titledAppName } from '@main/shared/build-identity';
import { displaySwitches } from '@main/shared/desktop-file';
import { reconcileAutoLaunch } from './login-item';
import * as system from './login-item-system';
import { relaunchArgs } from '@main/shared/relaunch';

afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllEnvs();
});

describe('build identity', () => {
  it.each([
    ['3.1.9', 'latest', 'Lumivane Desktop'],
    ['3.1.9-beta.2', 'beta', 'Lumivane Desktop — beta'],
    ['3.2.0-rc', 'rc', 'Lumivane Desktop — rc'],
  ])('version %s is of channel %s', (version, channel, title) => {
    expect(channelOf(version)).toBe(channel);
    expect(titledAppName('Lumivane Desktop', channel)).toBe(title);
  });
});

it('starts again without the links of this start, and with the ones given', () => {
  const argv = [
    '/app',
    '--flag',
    'LUMIVANE://auth?code=1',
    'lumivane://document-editor/edit?file=1',
  ];
  const next = 'lumivane://document-editor/edit?file=2';
  expect(relaunchArgs(argv, [next])).toEqual(['--flag', next]);
});

describe('login item', () => {
  const log = vi.fn();

  it('stores what the user chose in the system settings', async () => {
    vi.spyOn(system, 'isLoginItemEnabled').mockResolvedValue(true);
    vi.spyOn(system, 'renewLoginItem').mockResolvedValue();
    const save = vi.fn(async () => {});
    expect(await reconcileAutoLaunch(false, { log }, { save })).toEqual({
      changed: true,
      adopted: true,
    });
    expect(save).toHaveBeenCalledWith({ startOnLaunch: true });
  });

  it('leads to the AppImage that runs, and leaves the rest of its entry to the system', async () => {
    const folder = mkdtempSync(path.join(tmpdir(), 'autostart-'));
    vi.spyOn(app, 'getPath').mockReturnValue(folder);
    vi.spyOn(process, 'platform', 'get').mockReturnValue('linux');
    vi.stubEnv('APPIMAGE', '/apps/Lumivane-3.2.0.AppImage');
    const file = path.join(folder, 'autostart/Lumivane Desktop.desktop');
    mkdirSync(path.dirname(file));
    const added = 'X-GNOME-Autostart-Delay=10\n';
    writeFileSync(file, system.autostartEntry('/apps/Lumivane-3.1.9.AppImage') + added);
    expect(await reconcileAutoLaunch(true, { log })).toEqual({ changed: false });
    const entry = readFileSync(file, 'utf8');
    expect(entry).toContain('Exec="/apps/Lumivane-3.2.0.AppImage"');
    expect(entry).toContain(added);
    rmSync(folder, { recursive: true });
  });

  it.each(['Hidden=true', 'X-GNOME-Autostart-enabled=false'])(
    'is off when the settings of a Linux desktop have written %s',
    async (line) => {
      const folder = mkdtempSync(path.join(tmpdir(), 'autostart-'));
      vi.spyOn(app, 'getPath').mockReturnValue(folder);
      vi.spyOn(process, 'platform', 'get').mockReturnValue('linux');
      await system.setLoginItem(true);
      expect(await system.isLoginItemEnabled()).toBe(true);
      appendFileSync(path.join(folder, 'autostart/Lumivane Desktop.desktop'), `${line}\n`);
      expect(await system.isLoginItemEnabled()).toBe(false);
      await system.setLoginItem(true);
      expect(await system.isLoginItemEnabled()).toBe(true);
      rmSync(folder, { recursive: true });
    },
  );

  it.each([
    ['win32', true],
    ['darwin', false],
  ])('is looked up on %s where it was set', async (platform, isEnabled) => {
    vi.spyOn(process, 'platform', 'get').mockReturnValue(platform as NodeJS.Platform);
    const underAppId = { openAtLogin: false, executableWillLaunchAtLogin: true };
    vi.spyOn(app, 'getLoginItemSettings').mockReturnValue(underAppId as LoginItemSettings);
    expect(await system.isLoginItemEnabled()).toBe(isEnabled);
  });

  it('keeps the setting when the system does not answer', async () => {
    vi.spyOn(system, 'isLoginItemEnabled').mockRejectedValue(new Error('no bus'));
    expect(await reconcileAutoLaunch(true, { log })).toEqual({ changed: false, error: 'no bus' });
  });

  it('writes a program path that desktops read back unchanged', () => {
    expect(system.autostartEntry('/opt/My "App"/run')).toContain('Exec="/opt/My \\"App\\"/run"');
  });

  it.each([
    [{ DISPLAY: ':0', WAYLAND_DISPLAY: 'wayland-0' }, 'Exec="/opt/run" --ozone-platform=x11\n'],
    [{ WAYLAND_DISPLAY: 'wayland-0' }, 'Exec="/opt/run"\n'],
  ])('starts on X where there is one: %j', (environment, command) => {
    const switches = displaySwitches(environment);
    expect(system.autostartEntry('/opt/run', switches)).toContain(command);
  });
});
