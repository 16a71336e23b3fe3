import type { SettingsRecord } from '@common/settings/records';
import { SerialQueue } from '@main/shared/queues/serial-queue';
import type { IpcContext } from '../contexts';
import { log } from '@main/shared/logger';
import type { SettingsApplyPlan } from './apply-plan';

type TimeAssistantChange = NonNullable<SettingsApplyPlan['timeAssistant']>;

type Context = Pick<
  IpcContext,
  'capabilities' | 'tabWindowManager' | 'timeAssistantService' | 'timeTrackingPipeline'
>;

/** Switching off takes a moment: switching on again must wait for its end. */
const switching = new SerialQueue();

export function applyToTimeAssistant(
  context: Context,
  settings: SettingsRecord,
  { retentionChanged, enabledChanged, pipelineConfig }: TimeAssistantChange,
): void {
  const { timeAssistantService: service, timeTrackingPipeline, capabilities } = context;
  if (!service) return;
  const daysBefore = service.config.retentionDays;
  service.updateSettings(settings);

  const keepsLess = isShorter(settings.timeAssistantRetentionDays, daysBefore);
  if (retentionChanged && keepsLess && capabilities.timeAssistant) {
    service.cleanupOldData().catch((error: unknown) => {
      log('ERROR', 'TimeAssistant', 'Retention cleanup failed', { error: String(error) });
    });
  }
  if (pipelineConfig) timeTrackingPipeline?.updateConfig(pipelineConfig);
  if (enabledChanged) void switching.run(() => followSwitch(context, settings));
}

/** 0 days keep everything. */
function isShorter(days: number | undefined, before: number): boolean {
  return days !== undefined && Number.isFinite(days) && days > 0 && (before <= 0 || days < before);
}

async function followSwitch(
  { timeAssistantService: service, capabilities, tabWindowManager }: Context,
  { timeAssistantEnabled }: SettingsRecord,
): Promise<void> {
  if (!service) return;
  try {
    if (timeAssistantEnabled === true && capabilities.timeAssistant) await service.start();
    // Also one that is only about to run.
    else if (timeAssistantEnabled === false) await service.stop();
  } catch (error) {
    log('ERROR', 'TimeAssistant', 'Could not follow its switch', { error: String(error) });
  }
  tabWindowManager?.sendToTimeAssistantTabs('time-assistant-status-changed', service.getStatus());
}
