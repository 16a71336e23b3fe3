import { messageOf } from '@common/errors/message-of';
import type {
  QuickAddDraft,
  QuickAddTaskWindowData,
  TaskCreatedEvent,
} from '@common/tasks/records';
import type { Outcome } from '@common/shell/records';
import { sendToPage } from '@main/shared/registration';
import { BrowserWindow, type WebContents } from 'electron';
import { clampToWorkArea, displayOfAnchor, placeBeside } from '@main/shared/windows/placement';
import { goBackFrom } from '@main/shared/windows/in-sight';
import type { WindowRequest } from '@main/shared/windows/requests';
import { handBackKeyboard } from '@main/shared/windows/stand';
import { keepKeys } from './keys-on-the-way';
import { boundsWithoutPanel, type PanelBounds } from './panel-bounds';
import type { SmallWindowsHost } from './small-windows';
import type { SpareWindow } from './spare-window';
import { WindowSlot } from './window-slot';
import { SMALL_WINDOWS } from './window-table';

const MAX_PREFILL_LENGTH = 300;
/** Between the notepad and the work area's top; the rest of the margin lies below it. */
const NOTEPAD_TOP = 20;
const NOTEPAD_MARGIN = 100;

interface QuickAddHandOver {
  data: QuickAddTaskWindowData | null;
  /** The page that learns which task was created. */
  opener: WebContents | null;
  /** The page has its data: a later draft must be sent to it. */
  isTaken: boolean;
}

/** Quick Log Time, Quick Add Task and the notepad: a shortcut away, over whatever is on screen. */
export class QuickWindows {
  readonly quickLogTime: WindowSlot<{ prefill: { text: string } | null }>;
  readonly quickAddTask: WindowSlot<QuickAddHandOver>;
  readonly notepad: WindowSlot<{ panelBounds: PanelBounds | null }>;
  #lastAsked: BrowserWindow | null = null;

  constructor(
    private readonly host: SmallWindowsHost,
    spare: SpareWindow,
  ) {
    this.quickLogTime = new WindowSlot(SMALL_WINDOWS.quickLogTime, host, spare);
    this.quickAddTask = new WindowSlot(SMALL_WINDOWS.quickAddTask, host, spare);
    this.notepad = new WindowSlot(SMALL_WINDOWS.notepad, host, spare);
  }

  isOpen(): boolean {
    return [this.quickLogTime, this.quickAddTask, this.notepad].some(({ window }) => window);
  }

  showQuickLogTime({ opener, prefill: given }: WindowRequest): void {
    const prefill = given ? { text: given.text.slice(0, MAX_PREFILL_LENGTH) } : null;
    const { window, handOver } = this.quickLogTime;
    if (window && handOver) {
      if (prefill) {
        handOver.prefill = prefill;
        sendToPage(window.webContents, 'quick-log-time-prefill', prefill);
      } else sendToPage(window.webContents, 'quick-log-time-asked');
      this.#show(window);
    } else {
      this.#open(this.quickLogTime, opener, { prefill });
    }
  }

  /** Answers the waiting text once, and only to the window that it is for. */
  takePrefill(page: WebContents): { text: string } | null {
    const { handOver } = this.quickLogTime;
    if (!handOver || !this.quickLogTime.isPage(page)) return null;
    const { prefill } = handOver;
    handOver.prefill = null;
    return prefill;
  }

  /** A text that came while the window was logging the one before is for the next window. */
  closeQuickLogTime(isNextAsked: boolean): void {
    const { window, handOver } = this.quickLogTime;
    const prefill = handOver?.prefill ?? null;
    if (prefill || isNextAsked) this.#open(this.quickLogTime, window, { prefill });
    else this.quickLogTime.close();
  }

  showQuickAddTask({ opener }: WindowRequest): void {
    const { window } = this.quickAddTask;
    if (window) {
      sendToPage(window.webContents, 'quick-add-task-asked', null);
      this.#show(window);
    } else {
      this.#open(this.quickAddTask, opener, { data: null, opener: null, isTaken: false });
    }
  }

  /** Opened by a page, which gets to know the created task. */
  openQuickAddTaskFor(page: WebContents, data: QuickAddTaskWindowData | null): void {
    const { window, handOver } = this.quickAddTask;
    if (!window || !handOver) {
      const opener = BrowserWindow.fromWebContents(page);
      this.#open(this.quickAddTask, opener, { data, opener: page, isTaken: false });
      return;
    }
    // The window keeps what the user has typed; with a draft, its first opener still waits for that task.
    if (!isDraft(data)) {
      handOver.opener = page;
      sendToPage(window.webContents, 'quick-add-task-asked', data);
    } else if (handOver.isTaken) sendToPage(window.webContents, 'quick-add-task-draft', data);
    else handOver.data = data;
    this.#show(window);
  }

  takeQuickAddTaskData(): QuickAddTaskWindowData | null {
    const { handOver } = this.quickAddTask;
    if (handOver) handOver.isTaken = true;
    return handOver?.data ?? null;
  }

  tellOfCreatedTask(created: TaskCreatedEvent): void {
    sendToPage(this.quickAddTask.handOver?.opener, 'quick-add-task-created', created);
  }

  showNotepad({ opener }: WindowRequest): void {
    const { window } = this.notepad;
    if (window) {
      // It may wait for an image before it closes.
      sendToPage(window.webContents, 'notepad-asked');
      this.#show(window);
      return;
    }
    const { workArea } = displayOfAnchor(opener);
    const place = placeBeside(opener, this.notepad.look.size);
    const height = Math.min(place.height, workArea.height - NOTEPAD_MARGIN);
    const bounds = {
      ...place,
      y: workArea.y + NOTEPAD_TOP,
      height: Math.max(height, place.minHeight ?? 0),
    };
    const within = { ...place, ...clampToWorkArea(bounds, workArea) };
    this.#open(this.notepad, opener, { panelBounds: null }, within);
  }

  /** The notepad's side panel opens to the left, so that the text stays where it is. */
  toggleNotepadPanel({ open, panelWidth }: { open: boolean; panelWidth: number }): Outcome {
    const { window, handOver } = this.notepad;
    if (!window || !handOver) return { success: false, error: 'The notepad is not open.' };
    try {
      if (open && !handOver.panelBounds) {
        const before = window.getBounds();
        const { workArea } = displayOfAnchor(window);
        const x = Math.min(before.x, Math.max(workArea.x, before.x - panelWidth));
        const opened = { ...before, x, width: before.width + panelWidth };
        window.setBounds(opened, true);
        handOver.panelBounds = { before, opened };
      } else if (!open && handOver.panelBounds) {
        window.setBounds(boundsWithoutPanel(handOver.panelBounds, window.getBounds()), true);
        handOver.panelBounds = null;
      }
      return { success: true };
    } catch (error) {
      return { success: false, error: messageOf(error) };
    }
  }

  #open<HandOver>(
    slot: WindowSlot<HandOver>,
    opener: BrowserWindow | null | undefined,
    handOver: HandOver,
    place = placeBeside(opener, slot.look.size),
  ): void {
    const show = (window: BrowserWindow): void => {
      // The system would choose the highest window, such as a Timer on top. A successor keeps the keyboard.
      handBackKeyboard(window, () => {
        if (!slot.window?.isFocused()) goBackFrom(window);
      });
      const holder = BrowserWindow.getFocusedWindow();
      this.#show(window);
      void typeKept(window);
      // On a busy computer the one before it can come after it, and would take the next words.
      if (holder === this.#lastAsked) holder?.focus();
    };
    this.#lastAsked = slot.open({ place, stand: { alwaysOnTop: true }, handOver, show });
    const typeKept = keepKeys(this.#lastAsked);
  }

  /** Over another app on macOS, taking the focus would bring all of this app's windows forward. */
  #show(window: BrowserWindow): void {
    const { platformString, isAppActive } = this.host;
    const isInFront = isAppActive() && BrowserWindow.getFocusedWindow() !== null;
    window.showInactive();
    if (platformString !== 'darwin' || isInFront) window.focus();
  }
}

function isDraft(data: QuickAddTaskWindowData | null): data is QuickAddDraft {
  return data !== null && 'taskName' in data && typeof data.taskName === 'string';
}
