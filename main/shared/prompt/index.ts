import { NO_BUTTON, type AppPromptOptions } from '@common/prompt/records';
import { handle, listen } from '../registration';
import { app, type BrowserWindow, type WebContents } from 'electron';
import { whenTypingRests } from '../typing-rest';
import { isInSight } from '../windows/stand';
import { completePrompt } from './content';
import { PromptQueue, type QueuedPrompt } from './queue';
import { PromptWindow } from './window';

export { APP_PROMPT_DISMISSED } from './queue';

export interface ShowAppPromptOptions extends AppPromptOptions {
  /** The window to centre over and hold back meanwhile, or which it is then; ignored while it can't be seen. */
  parent?: BrowserWindow | null | (() => BrowserWindow | null);
  /** It comes by itself: it waits until nobody types, and for the app to be in front unless it may take that. */
  unasked?: boolean;
  mayTakeFront?: boolean;
  /** Withdraws the prompt when it completes, either way. */
  dismissWhen?: Promise<unknown>;
  /** The page whose link or script leads to it, by its id: it gets one question at a time. */
  askedBy?: number;
}

interface Prompt extends QueuedPrompt {
  mayAppear?: () => Promise<boolean>;
  parent: NonNullable<ShowAppPromptOptions['parent']> | null;
}

let prepareWindow: (window: BrowserWindow) => void = () => {};
let currentWindow: PromptWindow | undefined;
let isInstalled = false;

const queue = new PromptQueue<Prompt>((prompt, onAnswer) => {
  const parent = typeof prompt.parent === 'function' ? prompt.parent() : prompt.parent;
  currentWindow = new PromptWindow({
    content: prompt.content,
    mayAppear: prompt.mayAppear,
    parent: isInSight(parent) ? parent : null,
    prepareWindow,
    onAnswer,
  });
  return currentWindow;
});

/** Sets what every prompt window gets before its page loads. */
export function configureAppPrompt(options: { prepareWindow: typeof prepareWindow }): void {
  prepareWindow = options.prepareWindow;
}

/**
 * Asks the user and answers the index of the chosen button, `cancelId` when the prompt was
 * cancelled or closed, or `APP_PROMPT_DISMISSED` when `dismissWhen` withdrew it.
 */
export function showAppPrompt(options: ShowAppPromptOptions): Promise<number> {
  install();
  const { unasked, mayTakeFront } = options;
  const mayAppear = unasked ? () => whenTypingRests({ mayTakeFront }) : undefined;
  const content = completePrompt(options);
  // Somebody who types on after a pause would press it.
  if (unasked) content.defaultId = NO_BUTTON;
  return queue.ask({
    content,
    urgent: options.urgent === true,
    parent: options.parent ?? null,
    dismissWhen: options.dismissWhen,
    askedBy: options.askedBy,
    mayCome: mayAppear?.(),
    mayAppear,
  });
}

/** Brings the prompt that is being asked to the front; false when there is none. */
export function focusAppPrompt(): boolean {
  return queue.bringForward();
}

function install(): void {
  if (isInstalled) return;
  isInstalled = true;
  handle('app-prompt:get-options', ({ sender }) => windowOf(sender)?.content ?? null);
  listen('app-prompt:resize', ({ sender }, height) => windowOf(sender)?.place(height));
  listen('app-prompt:answer', ({ sender }, index) => windowOf(sender)?.answer(index));
  app.on('before-quit', () => queue.cancelAll());
}

/** Only the page of the prompt that is being asked has a say. */
function windowOf(page: WebContents): PromptWindow | undefined {
  return currentWindow?.isPage(page) ? currentWindow : undefined;
}
