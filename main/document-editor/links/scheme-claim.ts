import { messageOf } from '@common/errors/message-of';
import type { MainSettings, SettingsRecord } from '@common/settings/records';
import { log } from '@main/shared/logger';
import type { ShowAppPromptOptions } from '@main/shared/prompt';
import { linkHandler } from './link-handler';
import { olderAppName, takeoverQuestion } from './older-app';

const RECHECK_MS = 60_000;

interface SchemeClaimOptions {
  isEditorOn: () => boolean;
  loadSettings: () => Promise<SettingsRecord | null>;
  saveSettings: (patch: Partial<MainSettings>) => Promise<void>;
  ask: (question: ShowAppPromptOptions) => Promise<number>;
  /** The windows show whether Edit File opens this app. */
  notifyStateChanged: () => void;
}

export type SchemeClaim = ReturnType<typeof createSchemeClaim>;

/** Keeps the system's links to files with this app while its document editor is on. */
export function createSchemeClaim(options: SchemeClaimOptions) {
  const { isEditorOn, loadSettings, ask, notifyStateChanged } = options;
  let lastCheckAt = -Infinity;
  let isChecking = false;

  const saveSettings = (patch: Partial<MainSettings>): Promise<void> =>
    options.saveSettings(patch).catch(() => undefined);

  /** Claims the links, or gives them up while the document editor is off. */
  async function registerDocumentEditorProtocol({ force = false } = {}): Promise<boolean> {
    if (!linkHandler.isClaimable()) return false;
    try {
      if (!isEditorOn()) {
        await linkHandler.release();
        return false;
      }
      if (!force && (await linkHandler.check())) return true;
      const isAccepted = await linkHandler.claim();
      if (isAccepted) log('INFO', 'DocumentEditor', 'Registered as the lumivane:// handler');
      else log('WARN', 'DocumentEditor', 'The OS refused the lumivane:// handler');
      if (force && isAccepted) await saveSettings({ documentEditorDeferToOldApp: false });
      return isAccepted;
    } catch (error) {
      const data = { error: messageOf(error) };
      log('WARN', 'DocumentEditor', 'Protocol registration failed', data);
      return false;
    }
  }

  /** Asks once before it takes the links from the separate app that had them in earlier years. */
  async function offerDocumentEditorTakeover(settings: SettingsRecord | null): Promise<void> {
    if (await linkHandler.check().catch(() => false)) return;
    const olderApp = olderAppName();
    if (!olderApp || settings?.documentEditorOldAppNoticeShown) {
      const isLeftToIt = olderApp !== null && settings?.documentEditorDeferToOldApp === true;
      if (!isLeftToIt) await registerDocumentEditorProtocol();
      return;
    }
    if ((await ask({ ...takeoverQuestion(olderApp), unasked: true })) === 0) {
      await registerDocumentEditorProtocol({ force: true });
      await saveSettings({ documentEditorOldAppNoticeShown: true });
    } else {
      await saveSettings({
        documentEditorOldAppNoticeShown: true,
        documentEditorDeferToOldApp: true,
      });
    }
    notifyStateChanged();
  }

  /** One at a time: its question can stay open for long. */
  async function check(work: () => Promise<unknown>): Promise<void> {
    isChecking = true;
    lastCheckAt = Date.now();
    const wasHandler = linkHandler.isThisApp;
    try {
      await work();
    } catch (error) {
      const data = { error: messageOf(error) };
      log('WARN', 'DocumentEditor', 'The lumivane:// handler could not be checked', data);
    } finally {
      isChecking = false;
    }
    if (linkHandler.isThisApp !== wasHandler) notifyStateChanged();
  }

  return {
    registerDocumentEditorProtocol,

    /** The app has started. */
    async begin(settings: SettingsRecord | null): Promise<void> {
      if (!linkHandler.isClaimable()) return;
      await check(() =>
        isEditorOn() ? offerDocumentEditorTakeover(settings) : registerDocumentEditorProtocol(),
      );
    },

    /** Somebody is back at the app: another program may have taken the links meanwhile. */
    async recheck(): Promise<void> {
      const isDue = !isChecking && Date.now() - lastCheckAt >= RECHECK_MS;
      if (!isDue || !isEditorOn() || !linkHandler.isClaimable()) return;
      await check(async () => {
        // A system that can't tell says so each time.
        if (await linkHandler.check().catch(() => true)) return;
        await offerDocumentEditorTakeover(await loadSettings().catch(() => null));
      });
    },
  };
}
