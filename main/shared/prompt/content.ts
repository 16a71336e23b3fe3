import type {
  AppPromptButton,
  AppPromptContent,
  AppPromptIcon,
  AppPromptOptions,
} from '@common/prompt/records';

const ICONS: readonly unknown[] = ['info', 'question', 'warning', 'document', 'browser'];
const BUTTON_KINDS: readonly unknown[] = ['primary', 'secondary', 'danger', 'link'];

/** Fills every gap that the caller left. */
export function completePrompt(options: AppPromptOptions): AppPromptContent {
  const buttons = (options.buttons ?? [])
    .filter((button) => typeof button.label === 'string')
    .map(completeButton);
  if (buttons.length === 0) buttons.push({ label: 'OK', kind: 'primary' });

  return {
    icon: ICONS.includes(options.icon) ? (options.icon as AppPromptIcon) : 'info',
    title: options.title,
    body: options.body ?? '',
    detail: options.detail ?? '',
    items: (options.items ?? []).filter((item) => item.title),
    buttons,
    defaultId: isButton(buttons, options.defaultId) ? options.defaultId : 0,
    cancelId: isButton(buttons, options.cancelId) ? options.cancelId : buttons.length - 1,
  };
}

/** What the caller is told when the page answers `index`. */
export function answerFor({ buttons, cancelId }: AppPromptContent, index: unknown): number {
  return isButton(buttons, index) ? index : cancelId;
}

function completeButton({ label, kind }: AppPromptButton): Required<AppPromptButton> {
  return { label, kind: kind && BUTTON_KINDS.includes(kind) ? kind : 'secondary' };
}

function isButton(buttons: readonly AppPromptButton[], index: unknown): index is number {
  return Number.isInteger(index) && buttons[index as number] !== undefined;
}
