import { EventEmitter } from 'node:events';
import { provideControl } from '../../controls';
import { refusableEvent } from '../core/events';

export type PowerEvent =
  'suspend' | 'resume' | 'lock-screen' | 'unlock-screen' | 'on-ac' | 'on-battery' | 'shutdown';
export type ThermalState = ReturnType<Electron.PowerMonitor['getCurrentThermalState']>;

declare module '../../controls' {
  interface Controls {
    'power.raise': (event: PowerEvent) => void;
    /** Seconds since the last input; null counts from the true last input again. */
    'power.setIdleSeconds': (seconds: number | null) => void;
    /** Changes the source without an event, as systems do that have none. */
    'power.setOnBattery': (onBattery: boolean) => void;
    'power.setThermalState': (state: ThermalState) => void;
  }
}

const eventSystems: Record<PowerEvent, NodeJS.Platform[]> = {
  suspend: ['linux', 'darwin', 'win32'],
  resume: ['linux', 'darwin', 'win32'],
  shutdown: ['linux', 'darwin'],
  'lock-screen': ['darwin', 'win32'],
  'unlock-screen': ['darwin', 'win32'],
  'on-ac': ['darwin', 'win32'],
  'on-battery': ['darwin'],
};

let lastInput = Date.now();
let setIdle: number | null = null;
let locked = false;
let onBattery = false;
let thermalState: ThermalState = 'nominal';

export function noteUserInput(): void {
  lastInput = Date.now();
}

class PowerMonitor extends EventEmitter implements Electron.PowerMonitor {
  getSystemIdleTime(): number {
    return Math.floor(setIdle ?? (Date.now() - lastInput) / 1000);
  }

  getSystemIdleState(idleThreshold: number): 'active' | 'idle' | 'locked' | 'unknown' {
    if (!(idleThreshold > 0)) throw new TypeError('Invalid idle threshold, must be greater than 0');
    if (locked) return 'locked';
    return this.getSystemIdleTime() >= idleThreshold ? 'idle' : 'active';
  }

  getCurrentThermalState(): ThermalState {
    return process.platform === 'darwin' ? thermalState : 'unknown';
  }

  isOnBatteryPower(): boolean {
    return onBattery;
  }

  get onBatteryPower(): boolean {
    return onBattery;
  }
}

export const powerMonitor = new PowerMonitor();

provideControl('power.raise', (event) => {
  if (!eventSystems[event].includes(process.platform)) {
    throw new Error(`${process.platform} never reports "${event}"`);
  }
  if (event === 'lock-screen') locked = true;
  if (event === 'unlock-screen') locked = false;
  if (event === 'on-battery') onBattery = true;
  if (event === 'on-ac') onBattery = false;
  powerMonitor.emit(event, refusableEvent({}));
});

provideControl('power.setIdleSeconds', (seconds) => {
  setIdle = seconds;
});

provideControl('power.setOnBattery', (next) => {
  onBattery = next;
});

provideControl('power.setThermalState', (state) => {
  thermalState = state;
  if (process.platform === 'darwin') powerMonitor.emit('thermal-state-change', { state });
});
