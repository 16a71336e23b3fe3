import type { MainSettings } from '@common/settings/records';
import { createLinkRoute } from '@main/document-editor/links/route-link';
import { createSchemeClaim } from '@main/document-editor/links/scheme-claim';
import { showAppPrompt, type ShowAppPromptOptions } from '@main/shared/prompt';
import { changeStoredSettings } from '@main/shared/settings';
import { visibleParentWindow } from '@main/shared/windows/stand';
import { documentEditorWanted } from '../app-mode/app-mode';
import { primaryWindow } from './main-windows';
import { relaunchApp } from '@main/shared/relaunch';
import type { RunningApp } from './running-app';

/** What becomes of Edit File links, and whether the system hands them to this app. */
export function createDocumentEditorLinks(
  running: RunningApp,
  requestUserQuit: (prepare: () => void) => Promise<boolean>,
) {
  const { dataManager } = running;
  const ask = (question: ShowAppPromptOptions): Promise<number> =>
    showAppPrompt({ ...question, parent: () => visibleParentWindow(primaryWindow(running)) });

  async function saveSettings(patch: Partial<MainSettings>): Promise<void> {
    const settings = await changeStoredSettings(dataManager, patch);
    if (!settings) throw new Error('No settings to save');
  }

  return {
    schemeClaim: createSchemeClaim({
      isEditorOn: () => running.capabilities.documentEditor,
      loadSettings: () => dataManager.loadSettings(),
      saveSettings,
      ask,
      notifyStateChanged: () => running.documentEditorService?.notifyStateChanged(),
    }),
    routeDocumentEditorLink: createLinkRoute({
      editor: () => (running.capabilities.documentEditor ? running.documentEditorService : null),
      async turnOn(documentEditorEnabled) {
        const wasOn = documentEditorWanted(await dataManager.loadSettings());
        await saveSettings({ documentEditorEnabled });
        return wasOn;
      },
      ask,
      restartWith: (link) => requestUserQuit(() => relaunchApp({ extraArgs: [link] })),
    }),
  };
}
