import { announceChange, provideControl } from '../../controls';
import { requireReady } from '../core/app/readiness';

export type DialogKind = 'open' | 'save' | 'message' | 'error';

/** The person's answer. A button is named by its text or its place. */
export type DialogAnswer =
  | { kind: 'open'; filePaths: string[] }
  | { kind: 'save'; filePath: string | null }
  | { kind: 'message'; button: string | number; checked?: boolean }
  | { kind: 'error' };

export interface ShownDialog {
  id: number;
  kind: DialogKind;
  title: string;
  /** The options as the app gave them, without pictures. */
  options: Record<string, unknown>;
  parentId: number | null;
  state: 'waiting' | 'answered' | 'unexpected';
}

declare module '../../controls' {
  interface Controls {
    /** Answers the dialog of this kind that waits, or the next one. */
    'dialogs.answerNext': (answer: DialogAnswer) => void;
    'dialogs.answer': (id: number, answer: DialogAnswer) => void;
    'dialogs.read': () => ShownDialog[];
    /** From now on a dialog without a queued answer fails at once, and is reported as unexpected. */
    'dialogs.refuseUnexpected': (refuse: boolean) => void;
  }
}

interface Waiting {
  shown: ShownDialog;
  answer: (answer: DialogAnswer) => void;
}

const shown: ShownDialog[] = [];
const waiting = new Map<number, Waiting>();
const queued: DialogAnswer[] = [];
let refusesUnexpected = false;

function record(
  kind: DialogKind,
  parent: Electron.BaseWindow | undefined,
  options: object,
): ShownDialog {
  const { icon: _icon, signal: _signal, ...plain } = options as Record<string, unknown>;
  const entry: ShownDialog = {
    id: shown.length + 1,
    kind,
    title: typeof plain.title === 'string' ? plain.title : '',
    options: plain,
    parentId: parent?.id ?? null,
    state: 'waiting',
  };
  shown.push(entry);
  return entry;
}

function takeQueued(kind: DialogKind): DialogAnswer | undefined {
  const position = queued.findIndex((answer) => answer.kind === kind);
  return position < 0 ? undefined : queued.splice(position, 1)[0];
}

async function ask<Kind extends DialogKind>(
  kind: Kind,
  parent: Electron.BaseWindow | undefined,
  options: object,
): Promise<Extract<DialogAnswer, { kind: Kind }>> {
  if (kind !== 'error') requireReady('dialog module can only be used after app is ready');
  const entry = record(kind, parent, options);
  const ready = takeQueued(kind);
  if (!ready && refusesUnexpected) {
    entry.state = 'unexpected';
    throw new Error(`Unexpected ${kind} dialog: ${JSON.stringify(entry.options)}`);
  }
  const answer =
    ready ??
    (await new Promise<DialogAnswer>((resolve) => {
      waiting.set(entry.id, { shown: entry, answer: resolve });
      announceChange({ topic: 'dialog' });
    }));
  entry.state = 'answered';
  waiting.delete(entry.id);
  announceChange({ topic: 'dialog' });
  return answer as Extract<DialogAnswer, { kind: Kind }>;
}

/** Dialogs take the asking window first, or only the options. */
function split<Options extends object>(
  args: [Electron.BaseWindow, Options] | [Options],
): [Electron.BaseWindow | undefined, Options] {
  return args.length === 2 ? args : [undefined, args[0]];
}

function buttonIndex(options: Electron.MessageBoxOptions, button: string | number): number {
  const buttons = options.buttons?.length ? options.buttons : ['OK'];
  const index = typeof button === 'number' ? button : buttons.indexOf(button);
  if (index < 0 || index >= buttons.length) {
    throw new Error(`The dialog has no button "${button}", only: ${buttons.join(', ')}`);
  }
  return index;
}

type OpenArguments =
  [Electron.BaseWindow, Electron.OpenDialogOptions] | [Electron.OpenDialogOptions];
type SaveArguments =
  [Electron.BaseWindow, Electron.SaveDialogOptions] | [Electron.SaveDialogOptions];
type MessageArguments =
  [Electron.BaseWindow, Electron.MessageBoxOptions] | [Electron.MessageBoxOptions];

export const dialog = {
  async showOpenDialog(...args: OpenArguments): Promise<Electron.OpenDialogReturnValue> {
    const { filePaths } = await ask('open', ...split(args));
    return { canceled: filePaths.length === 0, filePaths };
  },

  async showSaveDialog(...args: SaveArguments): Promise<Electron.SaveDialogReturnValue> {
    const { filePath } = await ask('save', ...split(args));
    return { canceled: filePath === null, filePath: filePath ?? '' };
  },

  async showMessageBox(...args: MessageArguments): Promise<Electron.MessageBoxReturnValue> {
    const [parent, options] = split(args);
    const answer = await ask('message', parent, options);
    return {
      response: buttonIndex(options, answer.button),
      checkboxChecked: answer.checked ?? options.checkboxChecked ?? false,
    };
  },

  /** Electron's blocks the process; here it is written down and shown while the app goes on. */
  showErrorBox(title: string, content: string): void {
    process.stderr.write(`${title}: ${content}\n`);
    void ask('error', undefined, { title, content }).catch(() => undefined);
  },
} satisfies Pick<
  Electron.Dialog,
  'showOpenDialog' | 'showSaveDialog' | 'showMessageBox' | 'showErrorBox'
>;

provideControl('dialogs.answerNext', (answer) => {
  const match = [...waiting.values()].find((entry) => entry.shown.kind === answer.kind);
  if (match) match.answer(answer);
  else queued.push(answer);
});

provideControl('dialogs.answer', (id, answer) => {
  const match = waiting.get(id);
  if (match?.shown.kind !== answer.kind) throw new Error(`No ${answer.kind} dialog ${id} waits`);
  match.answer(answer);
});

provideControl('dialogs.read', () => shown.map((entry) => ({ ...entry })));

provideControl('dialogs.refuseUnexpected', (refuse) => {
  refusesUnexpected = refuse;
});
