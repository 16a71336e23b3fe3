import type { NotepadExport, NotepadLinkedResource } from '@common/notepad/records';
import { messageOf } from '@common/errors/message-of';
import { useAccountStore } from '@shared/accounts/account-store';
import { apiClient } from '@shared/api/api-client';
import { isMaybeSaved, maybeSavedMessage } from '@shared/api/api-error';
import { useToasts } from '@shared/kit/dialogs/useToasts';
import { pageBridge } from '@shared/page/page-bridge';
import { useAlert } from '@shared/page/useAlert';
import { useLogger } from '@shared/page/useLogger';
import { ref } from 'vue';
import type { NoteOwnerId } from '../note/open-note';
import {
  createExport,
  exportAgain,
  type ExportTarget,
  type ExportType,
  type NoteContent,
} from './export-note';

interface ExportOptions {
  /** Whose note is shown; undefined while none is. */
  owner: () => NoteOwnerId | undefined;
  /** Null while the editor isn't there. */
  content: () => NoteContent | null;
  /** False when a slow image is still on its way. */
  imagesSettled: () => Promise<boolean>;
}

/** Exports the note, and knows where it went: the next export goes there again. */
export function useNoteExport({ owner, content, imagesSettled }: ExportOptions) {
  const logger = useLogger();
  const accounts = useAccountStore();
  const { showAlert, showError } = useAlert();
  const toasts = useToasts();
  const linkedResource = ref<NotepadLinkedResource | null>(null);
  const isExporting = ref(false);

  async function readLink(accountName: NoteOwnerId): Promise<void> {
    linkedResource.value = null;
    const read = pageBridge().getNotepadLinkedResource?.({ accountName });
    const link = (await read?.catch(() => null)) ?? null;
    if (owner() === accountName) linkedResource.value = link;
  }

  async function mark(accountName: NoteOwnerId, underWay: NotepadExport | null): Promise<void> {
    await pageBridge()
      .markNotepadExport?.({ accountName, underWay })
      .catch((error: unknown) => {
        void logger.error('Notepad', 'Error marking an export', { error: messageOf(error) });
      });
  }

  /** An export of this note may have ended after its window did: nobody was told. */
  async function tellUnheard(accountName: NoteOwnerId): Promise<void> {
    const read = pageBridge().getMarkedNotepadExport?.({ accountName });
    const unheard = await read?.catch(() => null);
    if (!unheard || isExporting.value || owner() !== accountName) return;
    const { name, projectName } = unheard;
    const place = projectName && ` in ${projectName}`;
    const message = `The notepad closed before Lumivane answered. "${name}" may have been saved${place} — check before exporting again.`;
    await showAlert(message, '', { tone: 'warning' });
    await mark(accountName, null);
  }

  /** The button follows only while the note that was exported is the shown one. */
  async function keepLink(
    accountName: NoteOwnerId,
    link: NotepadLinkedResource | null,
  ): Promise<void> {
    try {
      await pageBridge().saveNotepadLinkedResource?.({ linkedResource: link, accountName });
      if (owner() === accountName) linkedResource.value = link;
    } catch (error) {
      const data = { error: messageOf(error) };
      void logger.error('Notepad', 'Error saving linked resource', data);
    }
  }

  type Work = (road: {
    accountName: NoteOwnerId;
    client: ReturnType<typeof apiClient.forAccount>;
    note: NoteContent;
  }) => Promise<void>;

  async function run(failure: string, underWay: NotepadExport, work: Work): Promise<void> {
    const accountName = owner();
    if (isExporting.value || accountName === undefined) return;
    if (!content()) {
      await showError("Couldn't export the note. Restart the app and try again.");
      return;
    }
    isExporting.value = true;
    try {
      const client = apiClient.forAccount(accounts.currentAccount);
      // An image that is still on its way would be a dead one on the service.
      if (!(await imagesSettled())) throw new Error('An image is still being uploaded');
      const note = owner() === accountName ? content() : null;
      if (!note) throw new Error('The note was left before it could be exported');
      await mark(accountName, underWay);
      await work({ accountName, client, note });
      await mark(accountName, null);
    } catch (error) {
      void logger.error('Notepad', failure, { error: messageOf(error) });
      if (isMaybeSaved(error)) {
        // Whoever doesn't get to read this hears of it in the next window.
        void showAlert(maybeSavedMessage('The export'), '', { tone: 'warning' }).then(() =>
          mark(accountName, null),
        );
      } else {
        await mark(accountName, null);
        void showError("Couldn't export the note. Check your connection and try again.");
      }
    } finally {
      isExporting.value = false;
    }
  }

  function exportNote(type: ExportType, target: ExportTarget): Promise<void> {
    const underWay = { name: target.resourceName, projectName: target.projectName };
    return run('Error exporting', underWay, async ({ accountName, client, note }) => {
      const startedAt = new Date().toISOString();
      const id = await createExport(client, type, target, note);
      if (!id) {
        const message =
          "The export finished, but Lumivane didn't say where it went. Check the project before exporting again.";
        void showAlert(message, '', { tone: 'warning' });
        return;
      }
      await keepLink(accountName, {
        type,
        id,
        projectId: target.projectId,
        projectName: target.projectName,
        version: 1,
        name: target.resourceName,
        lastExportedAt: startedAt,
      });
      toasts.success(`${type === 'notebook' ? 'Notebook' : 'File'} created successfully`);
    });
  }

  function reExportNote(): Promise<void> {
    const link = linkedResource.value;
    if (!link) return Promise.resolve();
    const underWay = { name: link.name, projectName: link.projectName };
    return run('Error re-exporting', underWay, async ({ accountName, client, note }) => {
      try {
        await exportAgain(client, link, note);
      } catch (error) {
        if ((error as { status?: number }).status !== 404) throw error;
        void showError(
          'The linked resource no longer exists on Lumivane. Please archive and export again.',
        );
        await keepLink(accountName, null);
        return;
      }
      const version = link.version + 1;
      await keepLink(accountName, { ...link, version, lastExportedAt: new Date().toISOString() });
      toasts.success(`Version ${version} exported successfully`);
    });
  }

  return { linkedResource, isExporting, readLink, tellUnheard, keepLink, exportNote, reExportNote };
}
