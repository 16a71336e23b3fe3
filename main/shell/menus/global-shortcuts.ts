import type { ShortcutName, ShortcutSettings, ShortcutStatus } from '@common/settings/records';
import type { Capabilities } from '@common/shell/records';
import { globalShortcut } from 'electron';
import { log } from '@main/shared/logger';
import { writesSign } from './alt-gr-signs';

type RegisteredShortcuts = Partial<Record<ShortcutName, string>>;

const TITLES: Record<ShortcutName, string> = {
  quickLogTime: 'Quick Log Time',
  quickAddTask: 'Quick Add Task',
  notepad: 'Notepad',
  showTimerWindow: 'Show Timer Window',
};
const NAMES = Object.keys(TITLES) as ShortcutName[];

/** The accelerators that the settings ask for in this app mode. */
function wantedShortcuts(
  settings: ShortcutSettings,
  { timerWindow }: Pick<Capabilities, 'timerWindow'>,
): RegisteredShortcuts {
  const wanted: RegisteredShortcuts = {};
  for (const name of NAMES) {
    const isPossible = name !== 'showTimerWindow' || timerWindow;
    const accelerator = settings[`${name}Shortcut`];
    if (isPossible && settings[`${name}ShortcutEnabled`] && accelerator) wanted[name] = accelerator;
  }
  return wanted;
}

/** The four shortcuts that work while another app is in front. */
export class GlobalShortcuts {
  #registered: RegisteredShortcuts = {};
  #status: ShortcutStatus = {};

  constructor(private readonly actions: Record<ShortcutName, () => void>) {}

  get registered(): RegisteredShortcuts {
    return { ...this.#registered };
  }

  /** Empty before the first registration. */
  get status(): ShortcutStatus {
    return this.#status;
  }

  /** Puts these in the place of those registered before. */
  register(
    settings: ShortcutSettings,
    capabilities: Pick<Capabilities, 'timerWindow'>,
  ): ShortcutStatus {
    for (const accelerator of Object.values(this.#registered)) {
      globalShortcut.unregister(accelerator);
    }
    this.#registered = {};

    const wanted = wantedShortcuts(settings, capabilities);
    const status: ShortcutStatus = {};
    for (const name of NAMES) {
      const accelerator = wanted[name];
      status[name] = accelerator === undefined ? 'off' : this.#register(name, accelerator);
      if (status[name] === 'registered') this.#registered[name] = accelerator;
    }
    this.#status = status;
    return status;
  }

  #register(name: ShortcutName, shortcut: string): 'registered' | 'failed' | 'written' {
    if (writesSign(shortcut)) {
      log('INFO', 'Shortcuts', `${TITLES[name]} shortcut left to the keyboard`, { shortcut });
      return 'written';
    }
    const press = (): void => {
      log('INFO', 'Shortcuts', `${TITLES[name]} shortcut triggered`, { shortcut });
      this.actions[name]();
    };
    let reason = 'the keys are taken';
    try {
      if (globalShortcut.register(shortcut, press)) {
        log('INFO', 'Shortcuts', `${TITLES[name]} shortcut registered`, { shortcut });
        return 'registered';
      }
    } catch (error) {
      // The text names no keys. The other shortcuts don't suffer from it.
      reason = String(error);
    }
    const data = { shortcut, reason };
    log('ERROR', 'Shortcuts', `Failed to register ${TITLES[name]} shortcut`, data);
    return 'failed';
  }
}
