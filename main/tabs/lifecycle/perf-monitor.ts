import type { LogLevel } from '@common/logging/records';
import type { Logger } from '@main/shared/logger';
import type { PowerProfileManager } from './power-profile-manager';
import { powerMonitor } from 'electron';
import type { TabWindowParts } from '../parts';
import { type AppMetrics, collectAppMetrics } from './app-metrics';

const DEFAULTS = {
  pollIntervalMs: 60_000,
  /** Of the main process. */
  memorySoftCapMB: 1500,
  batteryIdleThresholdMs: 20 * 60_000,
  acIdleThresholdMs: 2 * 3_600_000,
  /** Beside the active one. */
  batteryMaxInactiveTabs: 5,
  acMaxInactiveTabs: 10,
  evictionEnabled: false,
};

interface PerfMonitorOptions extends Partial<typeof DEFAULTS> {
  logger: Pick<Logger, 'log'>;
  tabWindowManager: { readonly parts: Pick<TabWindowParts, 'state' | 'liveViews' | 'eviction'> };
  powerProfileManager: Pick<PowerProfileManager, 'isOnBattery'>;
}

export interface PerfSample {
  timestamp: number;
  memMB: number;
  tabCount: number;
  isOnBattery: boolean;
  idleThresholdMs: number;
}

/** Looks at what the app uses once a minute, and has idle tabs unloaded. */
export class PerfMonitor {
  private timer: NodeJS.Timeout | undefined;
  private lastSample: PerfSample | null = null;
  private readonly options: PerfMonitorOptions & typeof DEFAULTS;

  constructor(options: PerfMonitorOptions) {
    this.options = { ...DEFAULTS, ...options };
  }

  start(): void {
    if (this.timer) return;
    const { pollIntervalMs, memorySoftCapMB, evictionEnabled } = this.options;
    this.log('INFO', 'PerfMonitor starting', { pollIntervalMs, memorySoftCapMB, evictionEnabled });
    this.timer = setInterval(() => this.tickNow(), pollIntervalMs).unref();
    powerMonitor.on('thermal-state-change', this.coolDown);
  }

  stop(): void {
    clearInterval(this.timer);
    this.timer = undefined;
    powerMonitor.off('thermal-state-change', this.coolDown);
  }

  isEvictionEnabled(): boolean {
    return this.options.evictionEnabled;
  }

  setEvictionEnabled(evictionEnabled: boolean): void {
    this.options.evictionEnabled = evictionEnabled;
    this.log('INFO', 'Eviction setting changed', { evictionEnabled });
  }

  getLastSample(): PerfSample | null {
    return this.lastSample;
  }

  collectAppMetrics(): AppMetrics | null {
    const tabs = this.options.tabWindowManager.parts.liveViews();
    return collectAppMetrics(
      tabs.map(([tabId, { page }]) => ({
        tabId,
        pid: page.getOSProcessId(),
        url: page.getURL(),
      })),
    );
  }

  tickNow(): void {
    const { options } = this;
    const memMB = Math.round(process.memoryUsage.rss() / 1024 / 1024);
    const metrics = this.collectAppMetrics();
    if (metrics) this.log('DEBUG', 'App metrics', metrics);
    const { isOnBattery } = options.powerProfileManager;
    const [idleThresholdMs, maxInactiveTabs] = isOnBattery
      ? [options.batteryIdleThresholdMs, options.batteryMaxInactiveTabs]
      : [options.acIdleThresholdMs, options.acMaxInactiveTabs];
    const tabCount = options.tabWindowManager.parts.state.browserViews.size;
    const sample = { timestamp: Date.now(), memMB, tabCount, isOnBattery, idleThresholdMs };
    this.lastSample = sample;
    this.log('DEBUG', 'Perf sample', sample);

    const overMemoryCap = memMB > options.memorySoftCapMB;
    const overTabCap = tabCount > maxInactiveTabs + 1;
    const memoryPressure = overMemoryCap || overTabCap;
    const evictedCount = this.evict({ idleThresholdMs, memoryPressure });
    if (evictedCount === 0) return;
    const data = { evictedCount, overMemoryCap, overTabCap, memMB, tabCount };
    this.log('INFO', 'Evicted idle tabs', data);
  }

  private readonly coolDown = ({ state }: { state: string }): void => {
    if (state !== 'serious' && state !== 'critical') return;
    this.log('WARN', 'Thermal pressure detected', { state });
    this.evict({ idleThresholdMs: this.options.batteryIdleThresholdMs, memoryPressure: true });
  };

  private evict(options: { idleThresholdMs: number; memoryPressure: boolean }): number {
    if (!this.options.evictionEnabled) return 0;
    try {
      return this.options.tabWindowManager.parts.eviction.evictIdleTabs(options);
    } catch (error) {
      this.log('WARN', 'evictIdleTabs threw', { error: String(error) });
      return 0;
    }
  }

  private log(level: LogLevel, message: string, data: object): void {
    this.options.logger.log(level, 'PerfMonitor', message, data);
  }
}
