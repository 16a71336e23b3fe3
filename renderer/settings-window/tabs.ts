import type { Capabilities as AppCapabilities } from '@common/shell/records';

/** Those that decide what the window shows; a missing one is off. */
export type Capabilities = Partial<AppCapabilities>;

interface Tab {
  key: string;
  label: string;
  isShown(capabilities: Capabilities): boolean | undefined;
}

const always = () => true;

export const PANELS = Object.freeze([
  { key: 'general', label: 'General', isShown: always },
  { key: 'timer', label: 'Timer', isShown: ({ timerWindow }) => timerWindow },
  {
    key: 'timeTracking',
    label: 'Time tracking',
    isShown: ({ timerWindow, timeAssistant }) => timerWindow || timeAssistant,
  },
  { key: 'notifications', label: 'Notifications', isShown: always },
  { key: 'shortcuts', label: 'Shortcuts', isShown: always },
  { key: 'browser', label: 'Browser', isShown: ({ tabs }) => tabs },
  { key: 'timeAssistant', label: 'Time Assistant', isShown: ({ timeAssistant }) => timeAssistant },
  {
    key: 'documentEditor',
    label: 'Document Editor',
    isShown: ({ documentEditor }) => documentEditor,
  },
  { key: 'accounts', label: 'Accounts', isShown: always },
  { key: 'data', label: 'Data & troubleshooting', isShown: always },
  { key: 'about', label: 'About & updates', isShown: always },
] as const satisfies readonly Tab[]);

export type PanelKey = (typeof PANELS)[number]['key'];

/** What callers of older versions may still ask for. */
export const LEGACY_TAB_KEYS: Readonly<Record<string, (capabilities: Capabilities) => PanelKey>> =
  Object.freeze({
    display: ({ timerWindow }: Capabilities) => (timerWindow ? 'timer' : 'general'),
    behavior: () => 'timeTracking',
    log: () => 'data',
  });

export const ALL_CAPABILITIES: Readonly<Capabilities> = Object.freeze({
  tabs: true,
  timerWindow: true,
  timeAssistant: true,
  documentEditor: true,
  dockBadge: true,
});

export function visiblePanels(
  capabilities: Capabilities = ALL_CAPABILITIES,
): { key: PanelKey; label: string }[] {
  return PANELS.filter(({ isShown }) => isShown(capabilities)).map(({ key, label }) => ({
    key,
    label,
  }));
}

export function resolvePanelKey(
  requested: unknown,
  capabilities: Capabilities = ALL_CAPABILITIES,
): PanelKey {
  if (typeof requested !== 'string') return 'general';
  const legacy = Object.hasOwn(LEGACY_TAB_KEYS, requested) && LEGACY_TAB_KEYS[requested];
  const key = legacy ? legacy(capabilities) : requested;
  return visiblePanels(capabilities).find((panel) => panel.key === key)?.key ?? 'general';
}
