import { access, mkdir, rename } from 'node:fs/promises';
import path from 'node:path';
import { announceChange, provideControl } from '../../controls';
import { throughLoopback } from '../../../loopback-address';
import { readSettings } from '../../settings';

export type ShellAction =
  | 'openExternal'
  | 'openPath'
  | 'trashItem'
  | 'showItemInFolder'
  /** Linux: the app started this program itself. */
  | 'xdg-open';
export type ShellOutcome = 'succeed' | 'fail' | 'never';

export interface ShellRequest {
  action: ShellAction;
  target: string;
}

declare module '../../controls' {
  interface Controls {
    /** What the app asked the system to open, show or delete, in order. */
    'shell.read': () => ShellRequest[];
    'shell.setOutcome': (action: ShellAction, outcome: ShellOutcome) => void;
  }
}

const requests: ShellRequest[] = [];
const outcomes = new Map<ShellAction, ShellOutcome>();

export function reportShellRequest(action: ShellAction, target: string): void {
  requests.push({ action, target });
  const { loopbackPort } = readSettings(process.env).site ?? {};
  // The person's browser doesn't find the hosts of a local site by their names.
  const address = loopbackPort ? throughLoopback(target, loopbackPort) : target;
  announceChange({ topic: 'shell', detail: { action, target, address } });
}

async function perform(action: ShellAction, target: string): Promise<void> {
  reportShellRequest(action, target);
  const outcome = outcomes.get(action) ?? 'succeed';
  if (outcome === 'never') await new Promise(() => undefined);
  if (outcome === 'fail') throw new Error(`Failed to open: ${target}`);
}

async function moveToTrash(file: string): Promise<void> {
  await access(file);
  const trash = path.resolve(readSettings(process.env).home, 'trash');
  await mkdir(trash, { recursive: true });
  await rename(file, path.join(trash, `${Date.now()} ${path.basename(file)}`));
}

const shortcuts = new Map<string, Electron.ShortcutDetails>();

function onlyOnWindows(member: string): void {
  if (process.platform !== 'win32') throw new TypeError(`shell.${member} is not a function`);
}

export const shell: Electron.Shell = {
  beep: () => undefined,

  async openExternal(url) {
    // Electron refuses what is no address.
    new URL(url);
    await perform('openExternal', url);
  },

  async openPath(target) {
    try {
      await perform('openPath', target);
      // On Linux the true one never answers.
      if (process.platform === 'linux' && !outcomes.has('openPath'))
        await new Promise(() => undefined);
      await access(target);
      return '';
    } catch {
      return 'Failed to open path';
    }
  },

  async trashItem(target) {
    await perform('trashItem', target);
    await moveToTrash(target);
  },

  showItemInFolder(target) {
    void perform('showItemInFolder', target).catch(() => undefined);
  },

  readShortcutLink(file) {
    onlyOnWindows('readShortcutLink');
    const details = shortcuts.get(file);
    if (!details) throw new Error('Failed to read shortcut link');
    return details;
  },

  writeShortcutLink(
    file: string,
    operation: 'create' | 'update' | 'replace' | Electron.ShortcutDetails,
    options?: Electron.ShortcutDetails,
  ) {
    onlyOnWindows('writeShortcutLink');
    const details = typeof operation === 'string' ? options : operation;
    const existing = shortcuts.get(file);
    if (!details || (operation === 'update' && !existing)) return false;
    shortcuts.set(file, operation === 'update' ? { ...existing, ...details } : details);
    return true;
  },
};

provideControl('shell.read', () => [...requests]);

let observeOutcome: (action: ShellAction, outcome: ShellOutcome) => void = () => undefined;

/** For the programs outside this process that take part in opening things. */
export function observeShellOutcomes(observer: typeof observeOutcome): void {
  observeOutcome = observer;
}

provideControl('shell.setOutcome', (action, outcome) => {
  outcomes.set(action, outcome);
  observeOutcome(action, outcome);
});
