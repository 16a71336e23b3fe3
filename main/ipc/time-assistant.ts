import { messageOf } from '@common/errors/message-of';
import { normalizeRange } from '@common/time-assistant/recorded-time';
import {
  buildActivityFilter,
  datesInRange,
  sessionsInRange,
} from '@common/time-assistant/range-activity';
import type { ActivitySession, RangeActivity } from '@common/time-assistant/records/activity';
import type { TimeAssistantStatus } from '@common/time-assistant/records/capture';
import type { DayDeletion, DayTimeline } from '@common/time-assistant/records/day';
import { getTodayStr } from '@common/time/local-day';
import { currentAccountId } from '@main/shared/account-ids';
import { handle, listen } from '@main/shared/registration';
import { settingsOf } from '@main/shared/settings';
import type { IpcContext } from '@main/shell/contexts';
import type { TimeTrackingPipeline } from '@main/time-assistant/pipeline/time-tracking-pipeline';
import { log } from '@main/shared/logger';

type Context = Pick<
  IpcContext,
  | 'capabilities'
  | 'dataManager'
  | 'logger'
  | 'openTimeAssistantTab'
  | 'tabWindowManager'
  | 'timeAssistantService'
  | 'timeTrackingPipeline'
>;

const LONGEST_PAUSE_MINUTES = 1440;

const OFF: TimeAssistantStatus = { isRunning: false, isPaused: false, currentApp: null };

/** A page can hold an account's former id for a while. */
const current = (accountUuid: string | null | undefined): string | null =>
  accountUuid ? currentAccountId(accountUuid) : null;

/** Recording, the days it gives and what people decide about them. */
export function register(context: Context): void {
  // Service and pipeline come later than the handlers, so each call looks for them.
  registerRecording(context);
  registerStoredActivity(context);
  registerSuggestions(context);
  registerBlocks(context);
  registerRules(context);
  registerCalendar(context);
  listen('show-time-assistant', () => context.openTimeAssistantTab());
}

function registerRecording(context: Context): void {
  const status = (): TimeAssistantStatus => context.timeAssistantService?.getStatus() ?? OFF;
  handle('time-assistant-pause', (_event, pause) => {
    const minutes = pause?.minutes ?? 0;
    const isTimed = minutes > 0 && minutes <= LONGEST_PAUSE_MINUTES;
    context.timeAssistantService?.pause(isTimed ? { minutes } : {});
    return status();
  });
  handle('time-assistant-resume', () => {
    context.timeAssistantService?.resume();
    return status();
  });
  handle('time-assistant-get-status', status);
  handle('time-assistant-check-permission', () => {
    const service = context.timeAssistantService;
    return service?.checkScreenRecordingPermission() ?? { granted: true, prompted: false };
  });
  handle('time-assistant-get-app-info', () => context.timeAssistantService?.getAppInfoMap() ?? {});
}

function registerStoredActivity(context: Context): void {
  const { dataManager } = context;
  handle('time-assistant-clear-data', async () => {
    context.timeAssistantService?.discardBufferedEvents();
    const removed = await dataManager.clearAllTimeAssistantData();
    forgetTimelines(context);
    return removed;
  });
  handle('time-assistant-recent-apps', () => dataManager.getRecentApps(7));
  handle('time-assistant-preview-delete-day', (_event, date, account) =>
    dataManager.previewDayDeletion(date, current(account) ?? ''),
  );
  handle('time-assistant-delete-day', (_event, date, account) =>
    deleteDay(context, date, current(account) ?? ''),
  );
  handle('time-assistant-get-range-activity', (_event, account, startMs, endMs) =>
    readRangeActivity(context, current(account), { startMs, endMs }),
  );
}

/** Open pages still show what was deleted. */
function forgetTimelines({ timeTrackingPipeline, tabWindowManager }: Context): void {
  timeTrackingPipeline?.clearCache();
  if (tabWindowManager?.isValid()) {
    tabWindowManager.sendToTimeAssistantTabs('time-assistant-refresh');
  }
}

/** Nothing that was recorded of the day before the answer is written after it. */
async function deleteDay(
  context: Context,
  date: string,
  accountUuid: string,
): Promise<DayDeletion> {
  const { dataManager, timeAssistantService } = context;
  const recording = date === getTodayStr() ? timeAssistantService : null;
  await recording?.flushEvents();
  const deletion = await dataManager.deleteTimeAssistantDay(date, accountUuid);
  recording?.restartAfterDayDeleted();
  forgetTimelines(context);
  context.logger.log('INFO', 'TimeAssistant', 'Deleted a day of activity', deletion);
  return deletion;
}

async function readRangeActivity(
  { capabilities, dataManager, timeAssistantService, timeTrackingPipeline }: Context,
  accountUuid: string | null,
  asked: { startMs: unknown; endMs: unknown },
): Promise<RangeActivity> {
  const settings = settingsOf(await dataManager.loadSettings());
  const isAvailable = capabilities.timeAssistant && accountUuid && settings.timeAssistantEnabled;
  if (!isAvailable || !timeTrackingPipeline) return { available: false, sessions: [] };
  const range = normalizeRange(asked.startMs, asked.endMs);
  if (!range) return { available: true, sessions: [] };
  const sessions: ActivitySession[] = [];
  for (const date of datesInRange(range)) {
    sessions.push(...(await timeTrackingPipeline.getSessions(date, accountUuid)));
  }
  const filter = buildActivityFilter(settings, {
    excludedApps: timeAssistantService?.excludedApps,
  });
  return { available: true, sessions: sessionsInRange(sessions, range, filter) };
}

function registerSuggestions(context: Context): void {
  handle(
    'time-assistant-get-day-timeline',
    (_event, date, account) =>
      context.timeTrackingPipeline?.getDayTimeline(date, current(account)) ?? emptyDay(date),
  );
  handle(
    'time-assistant-get-days-to-review',
    (_event, account) => context.timeTrackingPipeline?.getDaysToReview(current(account)) ?? [],
  );
  handle('time-assistant-accept-suggestion', (_event, id, date, account, details) =>
    context.timeTrackingPipeline?.acceptSuggestion(id, date, current(account), details),
  );
  handle('time-assistant-revert-logged-suggestion', (_event, id, date, account) =>
    context.timeTrackingPipeline?.revertLoggedSuggestion(id, date, current(account)),
  );
  handle('time-assistant-discard-suggestion', (_event, id, date, account) =>
    context.timeTrackingPipeline?.discardSuggestion(id, date, current(account)),
  );
  handle('time-assistant-restore-suggestion', (_event, id, date, account) =>
    context.timeTrackingPipeline?.restoreSuggestion(id, date, current(account)),
  );
  handle('time-assistant-update-suggestion', (_event, id, date, account, changes) =>
    context.timeTrackingPipeline?.updateSuggestion(id, date, current(account), changes),
  );
  handle('time-assistant-split-suggestion', (_event, id, atMs, date, account) =>
    context.timeTrackingPipeline?.splitSuggestion(id, atMs, date, current(account)),
  );
  handle(
    'time-assistant-set-suggestions-hidden',
    (_event, ids, hidden, date, account) =>
      context.timeTrackingPipeline?.setSuggestionsHidden(
        ids,
        Boolean(hidden),
        date,
        current(account),
      ) ?? [],
  );
}

const emptyDay = (date: string): DayTimeline => ({
  date,
  sessions: [],
  workBlocks: [],
  suggestedLogs: [],
  appSummary: [],
  totalTrackedMs: 0,
  totalWorkBlockMs: 0,
  gaps: [],
});

/** What changes whole blocks can fail in ways that only the log explains afterwards. */
function registerBlocks(context: Context): void {
  const change = async <Result>(
    channel: string,
    details: object,
    run: (pipeline: TimeTrackingPipeline) => Promise<Result>,
  ): Promise<Result> => {
    const pipeline = context.timeTrackingPipeline;
    if (!pipeline) throw new Error('Time tracking pipeline not initialized');
    try {
      return await run(pipeline);
    } catch (error) {
      log('ERROR', 'TimeAssistant', `[${channel}] failed`, { ...details, error: messageOf(error) });
      throw error;
    }
  };

  handle('time-assistant-split-work-block', (_event, blockId, splitTimestampMs, date, account) =>
    change('time-assistant-split-work-block', { blockId, splitTimestampMs, date }, (pipeline) =>
      pipeline.splitWorkBlock(blockId, splitTimestampMs, date, current(account)),
    ),
  );
  handle('time-assistant-merge-work-blocks', (_event, blockIds, date, account) =>
    change('time-assistant-merge-work-blocks', { blockIds, date }, (pipeline) =>
      pipeline.mergeWorkBlocks(blockIds, date, current(account)),
    ),
  );
  handle('time-assistant-merge-around-logged', (_event, blockIds, date, account) =>
    change('time-assistant-merge-around-logged', { blockIds, date }, (pipeline) =>
      pipeline.mergeWorkBlocksAroundLogged(blockIds, date, current(account)),
    ),
  );
  handle('time-assistant-unmerge-suggestion', (_event, suggestionId, date, account) =>
    change('time-assistant-unmerge-suggestion', { suggestionId, date }, (pipeline) =>
      pipeline.unmergeSuggestion(suggestionId, date, current(account)),
    ),
  );
}

function registerRules(context: Context): void {
  const { dataManager } = context;
  handle('time-assistant-get-rules', (_event, account) =>
    dataManager.guessRules.getRules(current(account)),
  );
  handle('time-assistant-save-rules', async (_event, account, rules) => {
    const saved = await dataManager.guessRules.saveRules(current(account) ?? '', rules);
    context.timeTrackingPipeline?.makeDaysAnew();
    return saved;
  });
  handle(
    'time-assistant-preview-rules',
    (_event, date, account, rules) =>
      context.timeTrackingPipeline?.previewRules(date, current(account), rules) ?? [],
  );
}

function registerCalendar(context: Context): void {
  handle(
    'time-assistant-get-calendar-event-states',
    (_event, account) =>
      context.timeTrackingPipeline?.getCalendarEventStates(current(account)) ?? [],
  );
  handle('time-assistant-update-calendar-event', (_event, id, account, changes) =>
    context.timeTrackingPipeline?.updateCalendarEvent(id, current(account), changes),
  );
  handle('time-assistant-discard-calendar-event', (_event, id, account) =>
    context.timeTrackingPipeline?.discardCalendarEvent(id, current(account)),
  );
  handle('time-assistant-restore-calendar-event', (_event, id, account) =>
    context.timeTrackingPipeline?.restoreCalendarEvent(id, current(account)),
  );
}
