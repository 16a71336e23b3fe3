import { defineAsyncComponent, type Component } from 'vue';
import SettingsGeneralPanel from './general/SettingsGeneralPanel.vue';
import type { PanelKey } from './tabs';

/** The first panel comes with the page; the others follow once the window can be seen. */
export const PANEL_COMPONENTS: Readonly<Record<PanelKey, Component>> = {
  general: SettingsGeneralPanel,
  timer: defineAsyncComponent(() => import('./panels/SettingsTimerPanel.vue')),
  timeTracking: defineAsyncComponent(() => import('./panels/SettingsTimeTrackingPanel.vue')),
  notifications: defineAsyncComponent(() => import('./panels/SettingsNotificationsPanel.vue')),
  shortcuts: defineAsyncComponent(() => import('./shortcuts/SettingsShortcutsPanel.vue')),
  browser: defineAsyncComponent(() => import('./panels/SettingsBrowserPanel.vue')),
  timeAssistant: defineAsyncComponent(
    () => import('./time-assistant/SettingsTimeAssistantPanel.vue'),
  ),
  documentEditor: defineAsyncComponent(() => import('./documents/SettingsDocumentEditorPanel.vue')),
  accounts: defineAsyncComponent(() => import('./panels/SettingsAccountsPanel.vue')),
  data: defineAsyncComponent(() => import('./data/SettingsDataPanel.vue')),
  about: defineAsyncComponent(() => import('./about/SettingsAboutPanel.vue')),
};
