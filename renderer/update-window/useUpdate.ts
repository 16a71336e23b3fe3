import type { ReleaseEntry, UpdateInfo, UpdateOffer } from '@common/updates/records';
import { pageBridge } from '@shared/page/page-bridge';
import { useSettingsStore } from '@shared/settings/settings-store';
import { onScopeDispose, reactive, watch } from 'vue';
import { updateErrorText } from './error-text';
import { notesText } from './notes';

const CHECK_LIMIT_MS = 60_000;
/** "Restarting…" can be read before the app does. */
const RESTART_DELAY_MS = 1500;

interface Update {
  step: 'loading' | 'available' | 'downloading' | 'downloaded' | 'up-to-date' | 'error';
  version: string;
  notes: string;
  history: readonly ReleaseEntry[];
  hidesNotes: boolean;
  isDownloaded: boolean;
  percent: number;
  error: string;
  /** Takes the place of a standard sentence. */
  notice: string;
  isStarting: boolean;
  isCancelling: boolean;
}

/** The update on offer, from its check to the restart. */
export function useUpdate() {
  const page = pageBridge();
  const settings = useSettingsStore();
  const update = reactive<Update>({
    step: 'loading',
    version: '',
    notes: '',
    history: [],
    hidesNotes: settings.hideChangelog,
    isDownloaded: false,
    percent: 0,
    error: '',
    notice: '',
    isStarting: false,
    isCancelling: false,
  });
  /** Progress that was on its way when the download ended changes nothing. */
  let isCancelled = false;
  let checkLimit: ReturnType<typeof setTimeout> | undefined;
  onScopeDispose(() => clearTimeout(checkLimit));

  function fail(error: string): void {
    clearTimeout(checkLimit);
    Object.assign(update, { step: 'error', error });
  }

  function take(offer: UpdateInfo): void {
    clearTimeout(checkLimit);
    Object.assign(update, {
      step: 'available',
      version: offer.version ?? '',
      notes: notesText(offer.releaseNotes),
      history: offer.history ?? [],
      isDownloaded: offer.downloaded === true,
    });
  }

  async function open(): Promise<void> {
    let offer: UpdateOffer | null | undefined;
    try {
      offer = await page.getUpdateInfo?.();
    } catch {
      fail("Couldn't load the update details. Try again later.");
      return;
    }
    // A message may have brought a newer one meanwhile.
    if (update.step !== 'loading') return;
    if (!offer) return check();
    take(offer);
    update.hidesNotes = offer.hideChangelog === true;
    if (update.notes || update.history.some(({ body }) => body) || !update.version) return;
    const releases = await page.getReleases?.().catch(() => []);
    const own = releases?.find(({ version }) => version === update.version);
    update.notes ||= own?.body ?? '';
  }

  async function check(): Promise<void> {
    Object.assign(update, { step: 'loading', error: '', notice: '' });
    if (!page.checkForUpdates) return fail("Updates aren't available in this build.");
    clearTimeout(checkLimit);
    checkLimit = setTimeout(() => {
      if (update.step !== 'loading') return;
      fail('The update check took too long. Check your connection and try again.');
    }, CHECK_LIMIT_MS);
    const result = await page.checkForUpdates().catch(() => null);
    clearTimeout(checkLimit);
    if (update.step !== 'loading') return;
    if (result?.status === 'available') {
      Object.assign(update, { step: 'available', version: result.version, isDownloaded: false });
    } else if (result?.status === 'up-to-date') update.step = 'up-to-date';
    else if (result?.status === 'managed') {
      fail('Updates for this installation are managed by your IT department.');
    } else {
      const text = result?.error && updateErrorText(result.error);
      fail(text || "Couldn't check for updates. Try again later.");
    }
  }

  async function download(): Promise<void> {
    if (update.isStarting) return;
    isCancelled = false;
    Object.assign(update, {
      step: 'downloading',
      percent: 0,
      notice: '',
      isStarting: true,
      isDownloaded: false,
    });
    // Progress, the end and failures arrive as messages.
    await page.downloadUpdate?.().catch(() => null);
    update.isStarting = false;
  }

  async function restart(): Promise<void> {
    const restarts = await page.installUpdate?.().catch(() => false);
    // A failure may have been told meanwhile.
    if (restarts || update.step !== 'downloaded') return;
    Object.assign(update, {
      step: 'available',
      isDownloaded: true,
      notice: 'The restart is on hold.',
    });
  }

  async function cancel(): Promise<void> {
    if (update.isCancelling) return;
    update.isCancelling = true;
    const result = await page.cancelUpdateDownload?.().catch(() => null);
    update.isCancelling = false;
    if (result?.success) showCancelled();
    else if (update.step === 'downloading') {
      update.notice = "Couldn't cancel the download. It keeps going and installs when you quit.";
      if (update.isDownloaded) update.step = 'available';
    }
  }

  function showCancelled(): void {
    isCancelled = true;
    Object.assign(update, {
      step: 'available',
      isStarting: false,
      isDownloaded: false,
      percent: 0,
      notice: 'Download cancelled. Nothing was installed.',
    });
  }

  // The window may stand beside Settings.
  watch(
    () => settings.hideChangelog,
    (hides) => (update.hidesNotes = hides),
  );

  page.onUpdateAvailable?.((offer) => {
    // The check can have begun before the download, whose button to cancel would become "Later".
    if (update.step !== 'downloading' && update.step !== 'downloaded') take(offer);
  });
  page.onUpdateDownloadProgress?.(({ percent }) => {
    if (!isCancelled) Object.assign(update, { step: 'downloading', percent });
  });
  page.onUpdateDownloaded?.(({ version }) => {
    // Came just before the cancel, whose answer tells what becomes of it: they want no restart now.
    if (update.isCancelling) {
      update.isDownloaded = true;
      return;
    }
    Object.assign(update, { step: 'downloaded', version: version || update.version });
    setTimeout(() => void restart(), RESTART_DELAY_MS);
  });
  page.onUpdateError?.(({ message }) => fail(updateErrorText(message)));
  page.onUpdateNotAvailable?.(() => {
    if (update.step !== 'loading') return;
    clearTimeout(checkLimit);
    update.step = 'up-to-date';
  });
  page.onUpdateDownloadCancelled?.(() => {
    if (update.step === 'downloading') showCancelled();
  });
  void open();

  return { update, check, download, cancel };
}
