import type {
  QuickAddDraft,
  QuickAddTaskWindowData,
  SelectedTask,
  SelectTaskRequest,
  TaskCreatedEvent,
  WantedTaskPlace,
} from '../tasks/records';
import type { AddTimerWindowData, AddTimerWindowResult, LiveTimer } from '../timers/records';
import type { UpdateOffer } from '../updates/records';
import type { DraftName, Outcome } from '../shell/records';
import { endingEvent, endingSignal, event, message, request, typed, waiting } from './operation';

/** Opening and closing the small windows, and what they hand over. */
export const smallWindows = {
  openLogTimeWindow: message('open-log-time-window', typed<(timer: LiveTimer) => void>()),
  getLogTimeWindowData: request('get-log-time-window-data', typed<() => LiveTimer | null>()),
  /** A timer to log while the window is open. */
  onLogTimeAsked: event('log-time-asked', typed<LiveTimer>()),
  closeLogTimeWindow: message('close-log-time-window'),

  /** The next one opens at once where the person has asked for it meanwhile. */
  closeQuickLogTimeWindow: message(
    'close-quick-log-time-window',
    typed<(isNextAsked: boolean) => void>(),
    ([isNextAsked]: [isNextAsked?: unknown]) => [isNextAsked === true],
  ),
  /** The person asked for the window while it is open. */
  onQuickLogTimeAsked: endingSignal('quick-log-time-asked'),
  /** Answers the waiting text once. */
  takeQuickLogTimePrefill: request(
    'take-quick-log-time-prefill',
    typed<() => { text: string } | null>(),
  ),
  onQuickLogTimePrefill: endingEvent('quick-log-time-prefill', typed<{ text: string }>()),

  openQuickAddTaskWindow: message(
    'open-quick-add-task-window',
    typed<(data?: QuickAddTaskWindowData) => void>(),
  ),
  closeQuickAddTaskWindow: message('close-quick-add-task-window'),
  getQuickAddTaskWindowData: request(
    'get-quick-add-task-window-data',
    typed<() => QuickAddTaskWindowData | null>(),
  ),
  /** Relayed to the window that opened Quick Add Task. */
  quickAddTaskCreated: message('quick-add-task-created', typed<(task: TaskCreatedEvent) => void>()),
  onQuickAddTaskCreated: endingEvent('quick-add-task-created', typed<TaskCreatedEvent>()),
  /** The person asked for the window while it is open, perhaps for a task in a certain place. */
  onQuickAddTaskAsked: endingEvent('quick-add-task-asked', typed<WantedTaskPlace | null>()),
  onQuickAddTaskDraft: endingEvent('quick-add-task-draft', typed<QuickAddDraft>()),

  /**
   * What a quick window's page is writing, for the next one if the app ends meanwhile; null for nothing.
   * Answers whether the disk has it.
   */
  keepDraft: request('keep-draft', typed<(name: DraftName, text: string | null) => boolean>()),
  getKeptDraft: request('get-kept-draft', typed<(name: DraftName) => string | null>()),

  closeNotepadWindow: message('close-notepad-window'),
  /** The person asked for the window while it is open. */
  onNotepadAsked: endingSignal('notepad-asked'),
  toggleNotepadPanel: request(
    'toggle-notepad-panel',
    typed<(panel: { open: boolean; panelWidth: number }) => Outcome>(),
  ),

  openSettingsWindow: message(
    'open-settings-window',
    typed<(tab: string | null) => void>(),
    ([tab]: [tab?: unknown]) => [typeof tab === 'string' ? tab : null],
  ),
  closeSettingsWindow: message('close-settings-window'),
  onSettingsShowTab: waiting(
    event('settings-show-tab', typed<{ tab?: string | null; checkForUpdates?: boolean }>()),
  ),

  openManageAccountsWindow: message('open-manage-accounts-window'),
  closeManageAccountsWindow: message('close-manage-accounts-window'),
  openDebugWindow: message('open-debug-window'),
  closeDebugWindow: message('close-debug-window'),
  closeGeneralDebugWindow: message('close-general-debug-window'),

  openSelectTaskWindow: message(
    'open-select-task-window',
    typed<(request?: SelectTaskRequest) => void>(),
  ),
  getSelectTaskWindowData: request(
    'get-select-task-window-data',
    typed<() => SelectTaskRequest | null>(),
  ),
  /** Relayed to the window that opened Select Task, as "task-selected". */
  selectTaskWindowResult: message(
    'select-task-window-result',
    typed<(task: SelectedTask) => void>(),
  ),
  closeSelectTaskWindow: message('close-select-task-window'),
  onTaskSelected: endingEvent('task-selected', typed<SelectedTask>()),

  openAddTimerWindow: message('open-add-timer-window', typed<(data: AddTimerWindowData) => void>()),
  getAddTimerWindowData: request(
    'get-add-timer-window-data',
    typed<() => AddTimerWindowData | null>(),
  ),
  addTimerWindowResult: message(
    'add-timer-window-result',
    typed<(result: AddTimerWindowResult) => void>(),
  ),
  closeAddTimerWindow: message('close-add-timer-window'),
  onAddTimerWindowResult: event('add-timer-window-result', typed<AddTimerWindowResult>()),

  openReportProblem: message('open-report-problem-window'),
  closeReportProblem: message('close-report-problem-window'),
  openSendFeedback: message('open-send-feedback-window'),
  closeSendFeedback: message('close-send-feedback-window'),

  getUpdateInfo: request('get-update-info', typed<() => UpdateOffer | null>()),
  openUpdateWindow: message('open-update-window'),
  closeUpdateWindow: message('close-update-window'),
};
