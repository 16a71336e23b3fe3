import type { AppPromptContent } from '@common/prompt/records';
import { app, BrowserWindow, type WebContents } from 'electron';
import { log } from '../logger';
import { keepTransparentBackground } from '../windows/transparent-windows';
import { loadLocalPage, localPagePreferences } from '../windows/local-page';
import { placeOver } from '../windows/placement';
import { askOver, comeBetween, endWindow } from '../windows/stand';
import { answerFor } from './content';
import type { PromptView } from './queue';

const APP_PROMPT = {
  WIDTH: 440,
  INITIAL_HEIGHT: 200,
  MAX_HEIGHT: 640,
  SHOW_FALLBACK_MS: 5000,
} as const;

interface PromptWindowOptions {
  content: AppPromptContent;
  parent: BrowserWindow | null;
  prepareWindow: (window: BrowserWindow) => void;
  onAnswer: (answer: number) => void;
  /** Its page takes a moment to load: whether it may still appear then, and when. */
  mayAppear?: () => Promise<boolean>;
}

/** The window of one prompt. It stays hidden until its page has told how high it is. */
export class PromptWindow implements PromptView {
  readonly #window: BrowserWindow;
  readonly #showFallback: NodeJS.Timeout;
  #state: 'loading' | 'ready' | 'shown' = 'loading';

  constructor(private readonly options: PromptWindowOptions) {
    const { parent, content, prepareWindow } = options;
    this.#window = new BrowserWindow({
      width: APP_PROMPT.WIDTH,
      height: APP_PROMPT.INITIAL_HEIGHT,
      title: content.title || app.getName(),
      show: false,
      frame: false,
      transparent: true,
      backgroundColor: '#00000000',
      hasShadow: false,
      resizable: false,
      minimizable: false,
      maximizable: false,
      fullscreenable: false,
      skipTaskbar: parent !== null,
      ...askOver(parent),
      webPreferences: localPagePreferences(),
    });
    keepTransparentBackground(this.#window);
    prepareWindow(this.#window);

    const cancel = (): void => options.onAnswer(content.cancelId);
    this.#window.on('closed', cancel);
    // The page's own event has to be over before its window goes.
    this.#window.webContents.on('render-process-gone', () => setImmediate(cancel));
    // The window keeps the prompt's title, whatever its page is called.
    this.#window.on('page-title-updated', (event) => event.preventDefault());

    this.#showFallback = setTimeout(
      () => this.place(APP_PROMPT.INITIAL_HEIGHT),
      APP_PROMPT.SHOW_FALLBACK_MS,
    );
    void this.#load(cancel);
  }

  get wasShown(): boolean {
    return this.#state === 'shown';
  }

  get content(): AppPromptContent {
    return this.options.content;
  }

  isPage(page: WebContents): boolean {
    return !this.#window.isDestroyed() && page === this.#window.webContents;
  }

  answer(index: unknown): void {
    this.options.onAnswer(answerFor(this.content, index));
  }

  /** Fits the window to its content, and shows it the first time. */
  place(contentHeight: number): void {
    if (this.#window.isDestroyed()) return;
    const height = Math.min(Math.max(Math.ceil(contentHeight), 1), APP_PROMPT.MAX_HEIGHT);
    this.#window.setBounds(placeOver(this.options.parent, { width: APP_PROMPT.WIDTH, height }));
    if (this.#state !== 'loading') return;
    this.#state = 'ready';
    clearTimeout(this.#showFallback);
    if (this.options.mayAppear) void this.#appearLater(this.options.mayAppear);
    else this.bringForward();
  }

  async #appearLater(mayAppear: () => Promise<boolean>): Promise<void> {
    if (!(await mayAppear()) || this.#state === 'shown' || this.#window.isDestroyed()) return;
    this.bringForward();
  }

  bringForward(): void {
    if (this.#window.isDestroyed()) return;
    if (!this.options.parent) app.focus({ steal: true });
    if (this.#state === 'loading') return;
    // Whoever works elsewhere than in its parent goes on there after it.
    if (!this.#window.isFocused()) comeBetween(this.#window);
    this.#state = 'shown';
    this.#window.show();
    this.#window.focus();
  }

  close(): void {
    clearTimeout(this.#showFallback);
    endWindow(this.#window);
  }

  async #load(cancel: () => void): Promise<void> {
    try {
      await loadLocalPage(this.#window, 'app-prompt');
    } catch (error) {
      if (this.#window.isDestroyed()) return;
      // Nobody could answer a window without its page.
      log('ERROR', 'AppPrompt', 'The prompt could not be shown', { error: String(error) });
      cancel();
    }
  }
}
