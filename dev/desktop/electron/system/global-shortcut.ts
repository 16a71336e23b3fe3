import { provideControl } from '../../controls';
import { requireReady } from '../core/app/readiness';
import { parseAccelerator, sameStroke, strokesOf } from './accelerator';
import type { KeyStroke, PressedKey } from './accelerator';

declare module '../../controls' {
  interface Controls {
    'shortcuts.press': (accelerator: string) => boolean;
    /** Keys that the person presses while no window has the keyboard. */
    'shortcuts.pressKeys': (input: PressedKey) => boolean;
    'shortcuts.read': () => string[];
    /** Another app holds these, so the app can't register them. */
    'shortcuts.holdByOther': (accelerators: string[]) => void;
  }
}

interface Registration {
  accelerator: string;
  stroke: KeyStroke;
  callback: () => void;
}

let registrations: Registration[] = [];
let heldByOther: KeyStroke[] = [];
let suspended = false;

function strokeOf(accelerator: string): KeyStroke {
  requireReady('globalShortcut cannot be used before the app is ready');
  const stroke = parseAccelerator(accelerator);
  if (!stroke) {
    throw new TypeError(
      `Error processing argument at index 0, conversion failure from ${accelerator}`,
    );
  }
  return stroke;
}

function find(accelerator: string): Registration | undefined {
  const stroke = strokeOf(accelerator);
  return registrations.find((entry) => sameStroke(entry.stroke, stroke));
}

export const globalShortcut: Electron.GlobalShortcut = {
  register(accelerator, callback) {
    const stroke = strokeOf(accelerator);
    const taken = [...heldByOther, ...registrations.map((entry) => entry.stroke)];
    if (suspended || taken.some((other) => sameStroke(other, stroke))) return false;
    registrations.push({ accelerator, stroke, callback });
    return true;
  },
  /** All of them or none. */
  registerAll(accelerators, callback) {
    const registered = accelerators.filter((accelerator) => this.register(accelerator, callback));
    if (registered.length === accelerators.length) return true;
    for (const accelerator of registered) this.unregister(accelerator);
    return false;
  },
  isRegistered: (accelerator) => find(accelerator) !== undefined,
  unregister(accelerator) {
    const found = find(accelerator);
    registrations = registrations.filter((entry) => entry !== found);
  },
  unregisterAll() {
    registrations = [];
  },
  isSuspended: () => suspended,
  setSuspended(next) {
    suspended = next;
  },
};

/** The system takes these keys before any window hears of them. */
export function pressGlobalKeys(input: PressedKey): boolean {
  const strokes = suspended ? [] : strokesOf(input);
  const found = registrations.find((entry) =>
    strokes.some((stroke) => sameStroke(entry.stroke, stroke)),
  );
  found?.callback();
  return found !== undefined;
}

provideControl('shortcuts.pressKeys', pressGlobalKeys);
provideControl('shortcuts.press', (accelerator) => {
  const found = suspended ? undefined : find(accelerator);
  found?.callback();
  return found !== undefined;
});

provideControl('shortcuts.read', () =>
  suspended ? [] : registrations.map((entry) => entry.accelerator),
);

provideControl('shortcuts.holdByOther', (accelerators) => {
  heldByOther = accelerators.map(strokeOf);
});
