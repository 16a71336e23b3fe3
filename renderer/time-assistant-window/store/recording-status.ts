import type { TimeAssistantStatus } from '@common/time-assistant/records/capture';
import { createLatestOnly } from '@shared/page/latest-only';
import { pageBridge } from '@shared/page/page-bridge';
import { ref } from 'vue';

/** Whether the person's windows are being recorded, and what is in front. */
export function createRecordingStatus() {
  const isTracking = ref(false);
  const isPaused = ref(false);
  const pausedUntil = ref<number | null>(null);
  const currentApp = ref<string | null>(null);
  const needsScreenRecordingPermission = ref(false);
  /** An answer that was on its way when something changed is old. */
  const news = createLatestOnly();

  function updateStatus(status: TimeAssistantStatus): void {
    isTracking.value = status.isRunning;
    takePause(status);
    currentApp.value = status.currentApp;
    const needsPermission = status.needsScreenRecordingPermission;
    if (needsPermission !== undefined) needsScreenRecordingPermission.value = needsPermission;
  }

  function takePause(status: TimeAssistantStatus): void {
    news.cancel();
    isPaused.value = status.isPaused;
    pausedUntil.value = status.pausedUntil ?? null;
  }

  async function loadStatus(): Promise<void> {
    const isLatest = news.start();
    const status = await pageBridge().timeAssistantGetStatus?.();
    if (!status) return;
    if (isLatest()) updateStatus(status);
    needsScreenRecordingPermission.value = status.needsScreenRecordingPermission ?? false;
  }

  async function pause(): Promise<void> {
    const status = await pageBridge().timeAssistantPause?.();
    if (status) takePause(status);
  }

  async function resume(): Promise<void> {
    const status = await pageBridge().timeAssistantResume?.();
    if (status) takePause(status);
  }

  return {
    isTracking,
    isPaused,
    pausedUntil,
    currentApp,
    needsScreenRecordingPermission,
    loadStatus,
    updateStatus,
    pause,
    resume,
  };
}
