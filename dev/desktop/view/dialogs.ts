import type { DialogAnswer, ShownDialog } from '../electron/system/dialog';
import type { Connection } from '../server/connection';
import { element } from './element';
import { fileChooser } from './file-chooser';

const textOption = (dialog: ShownDialog, name: string): string => {
  const value = dialog.options[name];
  return typeof value === 'string' ? value : '';
};

const listOption = (dialog: ShownDialog, name: string): string[] => {
  const value = dialog.options[name];
  return Array.isArray(value) ? value.filter((entry) => typeof entry === 'string') : [];
};

type Reply = (answer: DialogAnswer) => void;

function messageBox(dialog: ShownDialog, reply: Reply): { content: Node[]; cancel: DialogAnswer } {
  const buttons = listOption(dialog, 'buttons');
  const shown = buttons.length > 0 ? buttons : ['OK'];
  const checkboxLabel = textOption(dialog, 'checkboxLabel');
  const checkbox = element('input');
  checkbox.type = 'checkbox';
  checkbox.checked = dialog.options.checkboxChecked === true;
  const { cancelId, defaultId } = dialog.options;
  const cancel = typeof cancelId === 'number' ? cancelId : shown.length - 1;
  return {
    cancel: { kind: 'message', button: cancel },
    content: [
      element('h1', { text: textOption(dialog, 'message') }),
      element('p', { text: textOption(dialog, 'detail') }),
      ...(checkboxLabel ? [element('label', {}, checkbox, checkboxLabel)] : []),
      element(
        'div',
        { className: 'buttons' },
        ...shown.map((text, index) => {
          const button = element('button', {
            text,
            className: index === (defaultId ?? 0) ? 'primary' : '',
            onclick: () => reply({ kind: 'message', button: index, checked: checkbox.checked }),
          });
          button.autofocus = index === (defaultId ?? 0);
          return button;
        }),
      ),
    ],
  };
}

function errorBox(dialog: ShownDialog, reply: Reply): { content: Node[]; cancel: DialogAnswer } {
  return {
    cancel: { kind: 'error' },
    content: [
      element('h1', { text: dialog.title }),
      element('p', { text: textOption(dialog, 'content') }),
      element(
        'div',
        { className: 'buttons' },
        element('button', {
          text: 'OK',
          className: 'primary',
          onclick: () => reply({ kind: 'error' }),
        }),
      ),
    ],
  };
}

const shown = new Map<number, HTMLDialogElement>();

/** Draws the native dialogs that wait, and takes away those that were answered. */
export async function showDialogs(connection: Connection): Promise<void> {
  const dialogs = connection.group('dialogs');
  const waiting = (await dialogs.read()).filter((dialog) => dialog.state === 'waiting');
  for (const [id, box] of shown) {
    if (waiting.some((dialog) => dialog.id === id)) continue;
    // Closed first, it gives the keyboard back.
    box.close();
    box.remove();
    shown.delete(id);
  }
  for (const dialog of waiting) {
    if (shown.has(dialog.id)) continue;
    const reply: Reply = (answer) => void dialogs.answer(dialog.id, answer);
    const { content, cancel } =
      dialog.kind === 'message'
        ? messageBox(dialog, reply)
        : dialog.kind === 'error'
          ? errorBox(dialog, reply)
          : fileChooser(connection, dialog, reply);
    const box = element('dialog', { className: `native ${dialog.kind}` }, ...content);
    box.addEventListener('cancel', (event) => {
      event.preventDefault();
      reply(cancel);
    });
    shown.set(dialog.id, box);
    document.body.append(box);
    box.showModal();
  }
}
