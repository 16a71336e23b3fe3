import type { RequestChannel, WireRequests } from '@common/bridge/wire';
import type { DocumentEditorState, FolderChoice } from '@common/document-editor/records';
import { messageOf } from '@common/errors/message-of';
import { openInApp } from '@main/document-editor/service/opening/open-in-app';
import type { DocumentEditorService } from '@main/document-editor/service/document-editor-service';
import { redactPaths } from '@main/document-editor/service/redact-paths';
import { log } from '@main/shared/logger';
import { handle, listen } from '@main/shared/registration';
import { chooseFiles } from '@main/shared/system-dialogs';
import type { IpcContext } from '@main/shell/contexts';
import { BrowserWindow, type WebContents } from 'electron';
import { mkdir } from 'node:fs/promises';

const MAX_ID_LENGTH = 64;

/** What the windows show while the document editor is off. */
const OFF: DocumentEditorState = {
  enabled: false,
  settings: {},
  protocol: { isDefault: false, supported: false },
  accountCount: 0,
  entries: [],
  problem: null,
  openings: [],
  choice: null,
};

/** Operations that take a file and nothing else. */
const fileOperations = {
  'document-editor:open-local': 'openLocal',
  'document-editor:upload': 'upload',
  'document-editor:finish': 'finish',
  'document-editor:discard': 'discard',
  'document-editor:reveal': 'reveal',
} as const;

/** They fail with a sentence that their page can show. */
type Operation = Exclude<
  Extract<RequestChannel, `document-editor:${string}`>,
  'document-editor:get-state' | 'document-editor:may-turn-off'
>;
type AnswerOf<Channel extends Operation> = WireRequests[Channel]['result'];

type Context = Pick<
  IpcContext,
  | 'capabilities'
  | 'documentEditorService'
  | 'registerDocumentEditorProtocol'
  | 'showDocumentEditorWindow'
  | 'uploadToast'
>;

/** The files being edited, for the windows that show them. */
export function register(context: Context): void {
  const editor = (): DocumentEditorService | null =>
    context.capabilities.documentEditor ? context.documentEditorService : null;

  function answer<Channel extends Operation>(
    channel: Channel,
    run: (
      service: DocumentEditorService,
      args: WireRequests[Channel]['args'],
      page: WebContents,
    ) => AnswerOf<Channel> | Promise<AnswerOf<Channel>>,
  ): void {
    // The compiler can't tell that each of them knows this answer.
    const fail = (error: string) => ({ success: false, error }) as AnswerOf<Channel>;
    handle(channel, async ({ sender }, ...args) => {
      const service = editor();
      if (!service) return fail('The Document Editor is turned off.');
      try {
        return await run(service, args, sender);
      } catch (failure) {
        const error = redactPaths(messageOf(failure));
        log('ERROR', 'DocumentEditor', `${channel} failed`, { error });
        return fail(error);
      }
    });
  }

  handle('document-editor:get-state', () => editor()?.getState() ?? OFF);
  handle(
    'document-editor:may-turn-off',
    ({ sender }) => editor()?.mayTurnOff(BrowserWindow.fromWebContents(sender)) ?? true,
  );
  for (const [channel, operation] of Object.entries(fileOperations)) {
    answer(channel as keyof typeof fileOperations, (service, [id]) =>
      service[operation](entryIdOf(id)),
    );
  }
  answer('document-editor:resolve-conflict', (service, [id, choice]) =>
    choice === 'upload' || choice === 'download'
      ? service.resolveConflict(entryIdOf(id), choice)
      : { success: false, error: 'Unknown choice.' },
  );
  answer('document-editor:choose', (service, [requestId, candidateId]) =>
    service.choose(String(requestId ?? ''), candidateId == null ? null : String(candidateId)),
  );
  answer('document-editor:dismiss-problem', (service) => service.dismissLinkProblem());
  answer('document-editor:choose-folder', (service, _args, page) =>
    chooseFolder(page, service.folder()),
  );
  answer('document-editor:open-folder', async (service) => {
    const folder = service.folder();
    await mkdir(folder, { recursive: true });
    const opened = await openInApp(folder);
    return opened.ok ? { success: true } : { success: false, error: redactPaths(opened.message) };
  });
  answer('document-editor:make-default-handler', async (service) => {
    const isHandler = await context.registerDocumentEditorProtocol({ force: true });
    service.notifyStateChanged();
    return isHandler
      ? { success: true }
      : { success: false, error: "The system didn't accept the change." };
  });

  listen('document-editor:upload-toast-click', (_event, id) => context.uploadToast?.click(id));
  listen('document-editor:upload-toast-close', (_event, id) => context.uploadToast?.close(id));
  listen('open-document-editor-window', () => context.showDocumentEditorWindow());
}

/** No file has the empty id. */
const entryIdOf = (id: unknown): string =>
  typeof id === 'string' && id.length <= MAX_ID_LENGTH ? id : '';

async function chooseFolder(page: WebContents, current: string): Promise<FolderChoice> {
  const { canceled, filePaths } = await chooseFiles(BrowserWindow.fromWebContents(page), {
    title: 'Choose a folder for files you edit',
    defaultPath: current,
    properties: ['openDirectory', 'createDirectory'],
  });
  const [folder] = filePaths;
  return canceled || !folder ? { success: false, cancelled: true } : { success: true, folder };
}
