import type { AccountRecord } from '@common/accounts/records';
import type { AppMode, Capabilities } from '@common/shell/records';
import type { UpdateState } from '@common/updates/records';
import type { App, PowerMonitor, Screen } from 'electron';
import os from 'node:os';
import type { RedactOptions } from './redaction/redact-text';
import { redactValue } from './redaction/redact-value';

export interface TabCounts {
  saved: number;
  accountsWithSavedTabs: number;
  /** Null while the tabbed window isn't open. */
  open: number | null;
  loaded: number | null;
}

/** What the app knows of itself, and the platform's ways to tell the rest. */
export interface DiagnosticSources {
  app: App;
  screen: Screen;
  powerMonitor: PowerMonitor;
  appMode: AppMode;
  capabilities: Readonly<Capabilities>;
  getChannel(): string;
  managedBuild(): boolean;
  getUpdateState(): UpdateState;
  powerProfile(): string | null;
  getAccounts(): Promise<AccountRecord[]>;
  loadTimers(): Promise<unknown>;
  tabCounts(): TabCounts;
}

export const DIAGNOSTIC_SECTIONS = [
  ['app', 'App version, update channel, Electron and Chromium versions'],
  ['system', 'Operating system, version, architecture, CPU and memory size'],
  ['appMode', 'App mode and the capabilities it turns on'],
  ['displays', 'Displays: how many, scale factors and positions'],
  ['power', "Power: on battery or not, the app's power profile"],
  ['gpu', 'Graphics: GPU feature status and the graphics hardware'],
  ['processes', "The app's processes: how many of each kind, memory and CPU"],
  ['update', 'Update state: channel, last check, any download waiting'],
  ['counts', 'How many accounts, tabs and timers (counts only)'],
] as const;

type Section = (typeof DIAGNOSTIC_SECTIONS)[number][0];

const GPU_INFO_WAIT_MS = 2000;
const IDLE_SECONDS = 60;

/** A fact that can't be read leaves its place empty; the report is made all the same. */
function probe<Value>(read: () => Value): Value | null {
  try {
    return read() ?? null;
  } catch {
    return null;
  }
}

const toTenth = (value: number) => (Number.isFinite(value) ? Math.round(value * 10) / 10 : 0);
const gigabytes = (bytes: number) => toTenth(bytes / 1024 ** 3);

export async function readDiagnostics(
  sources: DiagnosticSources,
  redactOptions: RedactOptions,
): Promise<Record<Section, unknown>> {
  const [gpu, counts] = await Promise.all([readGpu(sources), readCounts(sources)]);
  return {
    app: readApp(sources),
    system: readSystem(sources),
    appMode: {
      mode: sources.appMode ?? null,
      capabilities: { ...sources.capabilities },
    },
    displays: readDisplays(sources),
    power: readPower(sources),
    gpu,
    processes: readProcesses(sources),
    update: probe(() => redactValue(sources.getUpdateState(), redactOptions)),
    counts,
  };
}

function readApp({ app, getChannel, managedBuild }: DiagnosticSources) {
  const { electron = null, chrome = null, node = null, v8 = null } = process.versions;
  return {
    name: probe(() => app.getName()),
    version: probe(() => app.getVersion()),
    channel: probe(getChannel),
    packaged: app.isPackaged === true,
    managedBuild: probe(managedBuild) === true,
    locale: probe(() => app.getLocale()),
    uptimeMinutes: toTenth(process.uptime() / 60),
    electron,
    chrome,
    node,
    v8,
  };
}

function readSystem({ app }: DiagnosticSources) {
  const processors = probe(() => os.cpus()) ?? [];
  return {
    platform: process.platform,
    osType: probe(() => os.type()),
    osRelease: probe(() => os.release()),
    osVersion: probe(() => os.version()),
    arch: process.arch,
    osArch: probe(() => os.machine()),
    runningUnderArm64Translation: probe(() => app.runningUnderARM64Translation) === true,
    cpuCount: processors.length,
    cpuModel: processors[0]?.model.trim() || null,
    memoryTotalGB: probe(() => gigabytes(os.totalmem())),
    memoryFreeGB: probe(() => gigabytes(os.freemem())),
  };
}

function readDisplays({ screen }: DiagnosticSources) {
  const displays = probe(() => screen.getAllDisplays()) ?? [];
  const primary = probe(() => screen.getPrimaryDisplay().id);
  return {
    count: displays.length,
    displays: displays.map((display) => ({
      primary: display.id === primary,
      scaleFactor: display.scaleFactor,
      bounds: display.bounds,
      workArea: display.workArea,
      rotation: display.rotation,
      internal: display.internal,
      refreshRate: display.displayFrequency || null,
      colorDepth: display.colorDepth || null,
      touchSupport: display.touchSupport || null,
    })),
  };
}

function readPower({ powerMonitor, powerProfile }: DiagnosticSources) {
  return {
    onBattery: probe(() => powerMonitor.isOnBatteryPower()),
    appPowerProfile: probe(powerProfile),
    thermalState:
      process.platform === 'darwin' ? probe(() => powerMonitor.getCurrentThermalState()) : null,
    systemIdleState: probe(() => powerMonitor.getSystemIdleState(IDLE_SECONDS)),
    powerSaveMode: 'not reported by Electron',
  };
}

async function readGpu({ app }: DiagnosticSources) {
  let stopWaiting: NodeJS.Timeout | undefined;
  const info = await Promise.race([
    new Promise((resolve) => resolve(app.getGPUInfo('basic'))).catch(() => null),
    new Promise((resolve) => (stopWaiting = setTimeout(resolve, GPU_INFO_WAIT_MS, null))),
  ]);
  clearTimeout(stopWaiting);
  return {
    featureStatus: probe(() => app.getGPUFeatureStatus()),
    info: redactValue(info ?? null),
  };
}

interface Usage {
  count: number;
  memoryMB: number;
  cpuPercent: number;
}

function readProcesses({ app }: DiagnosticSources) {
  const total: Usage = { count: 0, memoryMB: 0, cpuPercent: 0 };
  const byType: Record<string, Usage> = {};
  for (const { type, memory, cpu } of probe(() => app.getAppMetrics()) ?? []) {
    const own = (byType[type || 'unknown'] ??= { count: 0, memoryMB: 0, cpuPercent: 0 });
    for (const sum of [total, own]) {
      sum.count += 1;
      sum.memoryMB = toTenth(sum.memoryMB + toTenth((memory?.workingSetSize ?? 0) / 1024));
      sum.cpuPercent = toTenth(sum.cpuPercent + toTenth(cpu?.percentCPUUsage ?? 0));
    }
  }
  return { ...total, byType };
}

async function readCounts({ getAccounts, loadTimers, tabCounts }: DiagnosticSources) {
  const [accounts, timers] = await Promise.all([
    getAccounts().catch((): unknown => []),
    loadTimers().catch((): unknown => []),
  ]);
  return {
    accounts: Array.isArray(accounts) ? accounts.length : null,
    // Stored timers don't say whether they run: only the pages know.
    timers: { total: Array.isArray(timers) ? timers.length : 0, running: null },
    tabs: probe(tabCounts),
  };
}
