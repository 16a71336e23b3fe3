import type { AppMode, AppSelection, Capabilities } from '@common/shell/records';
import type { SettingsRecord } from '@common/settings/records';

const APP_MODE = {
  BOTH: 'both',
  DESKTOP: 'desktop',
  TIMER: 'timer',
  DOCUMENT_EDITOR: 'doceditor',
} as const satisfies Record<string, AppMode>;

export const DEFAULT_APP_MODE: AppMode = APP_MODE.BOTH;

const noCapabilities: Capabilities = {
  tabs: false,
  timerWindow: false,
  timerIsPrimary: false,
  timeAssistant: false,
  trayTimerControls: false,
  tabEviction: false,
  dockBadge: false,
  documentEditorIsPrimary: false,
  documentEditor: false,
};

const siteApp = { tabs: true, timeAssistant: true, tabEviction: true, dockBadge: true };
const timer = { timerWindow: true, trayTimerControls: true };

const capabilitiesOfMode: Record<AppMode, Capabilities> = {
  both: { ...noCapabilities, ...siteApp, ...timer },
  desktop: { ...noCapabilities, ...siteApp },
  timer: { ...noCapabilities, ...timer, timerIsPrimary: true },
  doceditor: { ...noCapabilities, documentEditorIsPrimary: true, documentEditor: true },
};

export function isAppMode(value: unknown): value is AppMode {
  return typeof value === 'string' && Object.hasOwn(capabilitiesOfMode, value);
}

export function capabilitiesFor(
  mode: string,
  { documentEditor = false } = {},
): Readonly<Capabilities> {
  const row = capabilitiesOfMode[isAppMode(mode) ? mode : DEFAULT_APP_MODE];
  return Object.freeze({ ...row, documentEditor: row.documentEditor || documentEditor });
}

type ModeSettings = Pick<SettingsRecord, 'appMode' | 'documentEditorEnabled'>;

export function documentEditorWanted(settings: Partial<ModeSettings> | null | undefined): boolean {
  return settings?.documentEditorEnabled !== false;
}

export function appsForSelection(running: { mode: string; documentEditor: boolean }): AppSelection {
  const { tabs, timerWindow, documentEditor } = capabilitiesFor(running.mode, running);
  return { lumivane: tabs, timer: timerWindow, documentEditor };
}

/** The mode that runs the chosen apps, or null when none is chosen. */
export function selectionForApps(
  selection: Partial<Record<keyof AppSelection, unknown>>,
): { mode: AppMode; documentEditorEnabled: boolean } | null {
  const site = selection.lumivane === true;
  const timerChosen = selection.timer === true;
  const documentEditorEnabled = selection.documentEditor === true;
  if (site) return { mode: timerChosen ? 'both' : 'desktop', documentEditorEnabled };
  if (timerChosen) return { mode: 'timer', documentEditorEnabled };
  return documentEditorEnabled ? { mode: 'doceditor', documentEditorEnabled } : null;
}

interface AppModeResolution {
  mode: AppMode;
  documentEditor: boolean;
  source: 'env' | 'settings' | 'default';
  /** The requested mode when another was chosen instead. */
  coercedFrom: string | null;
}

interface ResolutionInput {
  settings?: Partial<ModeSettings> | null;
  accounts?: readonly unknown[];
  /** The previous start did not reach its end. */
  bootPending?: boolean;
  environment?: Record<string, string | undefined>;
}

export function resolveAppMode({
  settings = null,
  accounts = [],
  bootPending = false,
  environment = process.env,
}: ResolutionInput = {}): AppModeResolution {
  const fromEnvironment = environment.LV_APP_MODE;
  const requested = fromEnvironment || settings?.appMode || null;
  const source = fromEnvironment ? 'env' : requested ? 'settings' : 'default';
  const documentEditor = { '1': true, '0': false }[environment.LV_DOCUMENT_EDITOR ?? ''];
  const resolution = {
    source,
    documentEditor: documentEditor ?? documentEditorWanted(settings),
  } as const;

  const canRun =
    isAppMode(requested) &&
    !bootPending &&
    (capabilitiesOfMode[requested].tabs || accounts.length > 0);
  return canRun
    ? { ...resolution, mode: requested, coercedFrom: null }
    : { ...resolution, mode: DEFAULT_APP_MODE, coercedFrom: requested };
}
