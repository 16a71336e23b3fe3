export type AppPromptIcon = 'info' | 'question' | 'warning' | 'document' | 'browser';
export type AppPromptButtonKind = 'primary' | 'secondary' | 'danger' | 'link';

export interface AppPromptButton {
  label: string;
  kind?: AppPromptButtonKind;
}

export interface AppPromptItem {
  title: string;
  subtitle?: string;
}

/** What a caller asks the app's own message box to show; the answer is a button's index. */
export interface AppPromptOptions {
  icon?: AppPromptIcon;
  title: string;
  body?: string;
  detail?: string;
  items?: AppPromptItem[];
  buttons?: AppPromptButton[];
  /** The button focused first. */
  defaultId?: number;
  /** The answer for Escape, closing and quitting. */
  cancelId?: number;
  /** Goes ahead of the waiting prompts. */
  urgent?: boolean;
}

export const NO_BUTTON = -1;

/** A prompt with every gap filled, as its page shows it. */
export interface AppPromptContent {
  icon: AppPromptIcon;
  title: string;
  body: string;
  detail: string;
  items: AppPromptItem[];
  buttons: Required<AppPromptButton>[];
  /** `NO_BUTTON` has the card itself focused. */
  defaultId: number;
  cancelId: number;
}
