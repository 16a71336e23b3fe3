import type { AppPromptContent } from '../prompt/records';
import { message, request, typed } from './operation';

/** The app's own message box; only the page of the shown prompt is answered. */
export const appPrompt = {
  getOptions: request('app-prompt:get-options', typed<() => AppPromptContent | null>()),
  reportHeight: message('app-prompt:resize', typed<(height: number) => void>()),
  answer: message('app-prompt:answer', typed<(buttonIndex: number) => void>()),
};
