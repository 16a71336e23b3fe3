import type { PowerMonitor } from 'electron';

/** False where the system doesn't say. */
export function isScreenLocked(monitor: Pick<PowerMonitor, 'getSystemIdleState'>): boolean {
  try {
    return monitor.getSystemIdleState(1) === 'locked';
  } catch {
    return false;
  }
}
