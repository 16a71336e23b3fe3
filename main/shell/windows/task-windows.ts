import type { SelectedTask, SelectTaskRequest } from '@common/tasks/records';
import type { AddTimerWindowData, AddTimerWindowResult, LiveTimer } from '@common/timers/records';
import { sendToPage } from '@main/shared/registration';
import { BrowserWindow, type WebContents } from 'electron';
import { log } from '@main/shared/logger';
import { placeOver } from '@main/shared/windows/placement';
import type { SmallWindowsHost } from './small-windows';
import { handBackKeyboard, isAlive, standOver } from '@main/shared/windows/stand';
import { WindowSlot } from './window-slot';
import { SMALL_WINDOWS } from './window-table';

/** What a page asked for, and where the answer goes. */
interface Asked<Request> {
  request: Request;
  page: WebContents;
}

const SECOND_PRESS_MS = 500;

/**
 * The second press of an impatient Enter would open again what the first one has closed, and so would those that
 * follow. With Ctrl it is another press, unless that closes the window, too.
 */
function dropSecondEnter(page: WebContents, { withControl = false } = {}): void {
  if (page.isDestroyed()) return;
  const drop = (event: Electron.Event, { key, control, meta }: Electron.Input): void => {
    if (key !== 'Enter' || ((control || meta) && !withControl)) return;
    event.preventDefault();
    limit.refresh();
  };
  page.on('before-input-event', drop);
  const end = (): unknown => page.isDestroyed() || page.off('before-input-event', drop);
  const limit = setTimeout(end, SECOND_PRESS_MS);
}

/** Log Time, Select Task and Add Timer: pages open them with a record, and may get one back. */
export class TaskWindows {
  readonly logTime: WindowSlot<{ timer: LiveTimer; isShown: boolean }>;
  readonly selectTask: WindowSlot<Asked<SelectTaskRequest | null>>;
  readonly addTimer: WindowSlot<Asked<AddTimerWindowData>>;

  constructor(
    private readonly host: SmallWindowsHost,
    private readonly quickLogTime: Pick<WindowSlot, 'window'>,
  ) {
    this.logTime = new WindowSlot(SMALL_WINDOWS.logTime, host);
    this.selectTask = new WindowSlot(SMALL_WINDOWS.selectTask, host);
    this.addTimer = new WindowSlot(SMALL_WINDOWS.addTimer, host);
  }

  openLogTime(timer: LiveTimer): void {
    log('INFO', 'LogTime', 'Opening log time window', { timerId: timer._id });
    const { window, handOver } = this.logTime;
    if (window && handOver) {
      // The page knows what was typed in it. One that still loads asks for the timer.
      handOver.timer = timer;
      sendToPage(window.webContents, 'log-time-asked', timer);
      if (handOver.isShown) {
        window.show();
        window.focus();
      }
      return;
    }
    const parent = this.host.timerAppWindow;
    if (!parent) {
      log('ERROR', 'LogTime', 'Cannot open log time window: timerAppWindow is null');
      return;
    }
    const opened = { timer, isShown: false };
    const { webContents: page } = parent;
    const form = this.logTime.open({
      place: placeOver(parent, this.logTime.look.size),
      stand: { parent, modal: true, alwaysOnTop: true },
      handOver: opened,
      show(shown) {
        opened.isShown = true;
        shown.show();
      },
    });
    // "Log time" has the keyboard again, and would go on to the next timer's time.
    form.once('closed', () => dropSecondEnter(page, { withControl: true }));
  }

  openSelectTask(page: WebContents, request: SelectTaskRequest | null): void {
    log('INFO', 'SelectTask', 'Opening select task window', request);
    const anchor =
      BrowserWindow.fromWebContents(page) ?? this.quickLogTime.window ?? this.host.timerAppWindow;
    const window = this.#openOver(this.selectTask, anchor, { request, page });
    // It isn't the child of a window that is always on top, and would stay for nobody.
    const end = (): void => {
      if (this.selectTask.window === window) this.selectTask.close();
    };
    page.once('destroyed', end);
    window.once('closed', () => {
      if (!page.isDestroyed()) page.off('destroyed', end);
    });
  }

  giveSelectedTask(task: SelectedTask): void {
    const { window, handOver } = this.selectTask;
    if (!window || !handOver) return;
    sendToPage(handOver.page, 'task-selected', task);
    window.once('closed', () => dropSecondEnter(handOver.page));
    this.selectTask.close();
  }

  openAddTimer(page: WebContents, request: AddTimerWindowData): void {
    if (this.addTimer.window) this.addTimer.window.focus();
    else this.#openOver(this.addTimer, BrowserWindow.fromWebContents(page), { request, page });
  }

  /** To the page that asked; one that is gone leaves the timer to the Timer window. */
  giveAddedTimer(result: AddTimerWindowResult): void {
    const opener = this.addTimer.handOver?.page;
    const isThere = opener && !opener.isDestroyed();
    const page = isThere ? opener : this.host.timerAppWindow?.webContents;
    sendToPage(page, 'add-timer-window-result', result);
    this.addTimer.close();
  }

  #openOver<HandOver>(
    slot: WindowSlot<HandOver>,
    anchor: BrowserWindow | null,
    handOver: HandOver,
  ): BrowserWindow {
    const window = slot.open({
      place: placeOver(anchor ?? this.host.primaryWindow(), slot.look.size),
      stand: standOver(anchor),
      handOver,
    });
    handBackKeyboard(window, () =>
      setImmediate(() => {
        // A successor of the closed window keeps the focus.
        if (slot.window || !isAlive(anchor)) return;
        anchor.show();
        anchor.focus();
      }),
    );
    return window;
  }
}
